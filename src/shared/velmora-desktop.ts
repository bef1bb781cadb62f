import type { BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { OpenWebsiteAnswer, TakeoverPlace } from '@velmora/core/platform/built-in-browser';
import type { ComputerDescription } from '@velmora/core/platform/computer-description';
import type { FolderPickPlace, FolderPickRefusal, PickedFolder } from '@velmora/core/platform/folder-picking';
import type { LocalFolderActions } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { ConversationWork } from '@velmora/core/platform/platform-interfaces';
import type { RequestAnswer, SignedRequest } from '@velmora/core/platform/signed-request';
import type { ClientPlatform } from './client-platform';
import type { FileMenuItem, PageMenuAction } from './page-menu-actions';
import type { ReadyUpdate } from './ready-update';
import type { SignInAnswer } from './sign-in-answer';
import type { TaskbarCount } from './taskbar-count';
import type { TitleBar, TitleBarMenuKind } from './title-bar-menus';

/**
 * The object `velmoraDesktop` of the main page and of the Find Bar's page, which is their only connection to the main
 * process.
 *
 * If the main process refuses a call, the call fails with its message. Every `on…` function returns the function that
 * unsubscribes the listener.
 */
export interface VelmoraDesktop {
  readonly signIn: {
    /** Starts to wait for the browser's return, and returns the address to which it must return. */
    openReturnAddress(): Promise<string>;
    open(authorizationUrl: string): Promise<SignInAnswer>;
    cancel(): Promise<void>;
  };
  readonly tokenVault: {
    read(): Promise<string | null>;
    write(text: string): Promise<void>;
    clear(): Promise<void>;
  };
  readonly client: { readonly platform: ClientPlatform };
  readonly updates: {
    readyUpdate(): Promise<ReadyUpdate | null>;
    /** Called with null when the update that was ready is withdrawn. */
    onReady(listener: (update: ReadyUpdate | null) => void): Off;
    restartNow(): Promise<void>;
  };
  readonly files: {
    /** Downloads a file of the site. The person chooses where to save it. */
    saveFrom(address: string, name: string): Promise<void>;
  };
  readonly window: {
    bringToFront(): Promise<void>;
    /**
     * Must be called after `confirm` or `alert`, because on Windows the page's text boxes then ignore the keyboard.
     */
    regainKeyboard(): Promise<void>;
  };
  readonly taskbar: { show(shown: TaskbarCount): Promise<void> };
  readonly titleBarMenus: {
    /** Settles when the menu, and every menu that replaced it, has closed. */
    open(kind: TitleBarMenuKind, bar: TitleBar): Promise<void>;
    onMenuShown(listener: (kind: TitleBarMenuKind | null) => void): Off;
    onPageAction(listener: (action: PageMenuAction) => void): Off;
    reportPageActions(actions: readonly FileMenuItem[]): Promise<void>;
  };
  readonly programWindows: {
    openAnother(): Promise<void>;
    isLastUsed(): Promise<boolean>;
    /** Closes all other windows without asking their pages. Settles when they are closed. */
    closeOthers(): Promise<void>;
    onLastUsedChange(listener: (isLastUsed: boolean) => void): Off;
    /** Reports that this window can alert to new messages from now on, until its page is reloaded. */
    watchesMessages(): Promise<void>;
    /**
     * Whether this window shows the alerts. Of the windows that watch for messages, it is the one that was used last.
     */
    isAlerting(): Promise<boolean>;
    onAlertingChange(listener: (isAlerting: boolean) => void): Off;
  };
  readonly findBar: {
    search(text: string, direction: FindDirection): Promise<void>;
    close(): Promise<void>;
    onResult(listener: (result: FindBarResult) => void): Off;
    onOpened(listener: () => void): Off;
  };
  readonly systemTheme: { follow(mode: 'light' | 'dark' | 'system'): Promise<void> };
  readonly windowControls: {
    minimize(): Promise<void>;
    toggleMaximize(): Promise<void>;
    close(): Promise<void>;
    isMaximized(): Promise<boolean>;
    onMaximizedChange(listener: (isMaximized: boolean) => void): Off;
  };
  readonly windowView: { onChange(listener: (view: WindowView) => void): Off };

  readonly computer: {
    describe(): Promise<ComputerDescription>;
    /** The difference between the site's clock and this computer's, positive if the site is ahead. */
    siteAheadMs(): Promise<number>;
  };
  readonly folderPicking: {
    /** The computer's WSL distributions. */
    distributions(): Promise<readonly string[]>;
    /** Null if the person closed the dialog. */
    pick(place?: FolderPickPlace): Promise<PickedLocalFolder | FolderPickRefusal | null>;
    make(name: string, place?: FolderPickPlace): Promise<PickedLocalFolder | null>;
    defaultFolder(): Promise<PickedLocalFolder | null>;
  };
  readonly folderRunner: RequestRunner;
  readonly backgroundCommands: { stopAll(): Promise<void> };
  readonly screenRecordings: { stopAll(): Promise<void> };
  readonly folderForgetting: {
    /** Must be called when the person no longer has an Environment in the folder. */
    forget(folder: LocalFolderPlace, person: string): Promise<void>;
    /** Must be called with all folders in which the person has an Environment. Forgets all others for this person. */
    keepHeld(folders: readonly LocalFolderPlace[], person: string): Promise<void>;
  };
  readonly localFolder: LocalFolderActions;

  readonly browserRunner: RequestRunner;
  readonly builtInBrowser: {
    focus(input: TakeoverPlace): Promise<void>;
    /** Opens a website in a new tab. It is called like its channel. */
    openSite(input: { conversationId: string; url: string }): Promise<OpenWebsiteAnswer>;
    available(): Promise<'ready' | 'no_chrome'>;
    takeoverWaits(takeover: TakeoverPlace): Promise<void>;
    takeoverEnds(conversationId: string): Promise<void>;
    workGoesOn(conversationId: string): Promise<void>;
    workEnds(conversationId: string): Promise<void>;
    /** Settles when the browser data of all earlier people is deleted. */
    signedInAs(personId: string): Promise<void>;
    /** Must be called with the address at which people open the site, if it is not that of the program's requests. */
    siteIsAlsoAt(address: string): Promise<void>;
    clearProfile(): Promise<void>;
    state(conversationId: string): Promise<BrowserTabsState>;
    closeConversation(conversationId: string): Promise<void>;
    /** The ids of the conversations that have tabs. */
    conversations(): Promise<readonly string[]>;
    onState(listener: (state: BrowserTabsState) => void): Off;
    onAgentOpened(listener: (opened: AgentOpenedTab) => void): Off;
  };
}

type Off = () => void;

export type FindDirection = 'next' | 'previous';

export interface FindBarResult {
  /** The number of the selected match, counted from 1. */
  readonly active: number;
  readonly matches: number;
}

export interface WindowView {
  /** The page's zoom factor: 1 at the actual size. */
  readonly zoom: number;
  readonly fullScreen: boolean;
}

/** Carries out requests that the site signed for this computer. */
export interface RequestRunner {
  /** Returns null for a request whose check failed or that ran before. The site then gets no answer. */
  carryOut(signed: SignedRequest): Promise<RequestAnswer | null>;
  cancel(requestId: string): Promise<void>;
  /** Stops all requests of a conversation. */
  stopWork(work: ConversationWork): Promise<void>;
}

/** A folder as the main process returns it. The page adds this computer's id. */
export type PickedLocalFolder = Omit<PickedFolder, 'computerKey'>;

export interface AgentOpenedTab {
  readonly conversationId: string;
  readonly tabId: string;
}
