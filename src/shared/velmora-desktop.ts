import type { BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { OpenSiteAnswer, TakeoverPlace } from '@velmora/core/platform/built-in-browser';
import type { ComputerDescription } from '@velmora/core/platform/computer-description';
import type { FolderPickPlace, FolderPickRefusal, PickedFolder } from '@velmora/core/platform/folder-picking';
import type { LocalFolderActions } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { RequestAnswer, SignedRequest } from '@velmora/core/platform/signed-request';
import type { ClientPlatform } from './client-platform';
import type { FileMenuItem, PageMenuAction } from './page-menu-actions';
import type { ReadyUpdate } from './ready-update';
import type { SignInAnswer } from './sign-in-answer';
import type { TaskbarCount } from './taskbar-count';
import type { TitleBar, TitleBarMenuKind } from './title-bar-menus';

/**
 * What the main page and the Find Bar's page find as `velmoraDesktop`: their only way to the main process.
 *
 * A call fails with the main process's own words when it refuses. Every `on…` member answers the call that takes
 * its listener off again.
 */
export interface VelmoraDesktop {
  readonly signIn: {
    /** Starts a wait for the browser's return and answers the address it returns to. */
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
    /** Null withdraws the update that was ready. */
    onReady(listener: (update: ReadyUpdate | null) => void): Off;
    restartNow(): Promise<void>;
  };
  readonly files: {
    /** Downloads a file of the site; the person chooses where it goes. */
    saveFrom(address: string, name: string): Promise<void>;
  };
  readonly window: {
    bringToFront(): Promise<void>;
    /** To be called after `confirm` or `alert`, which on Windows leave the page's text boxes deaf. */
    regainKeyboard(): Promise<void>;
  };
  readonly taskbar: { show(shown: TaskbarCount): Promise<void> };
  readonly titleBarMenus: {
    /** Settles once the menu, and every menu that took its place, has closed. */
    open(kind: TitleBarMenuKind, bar: TitleBar): Promise<void>;
    onMenuShown(listener: (kind: TitleBarMenuKind | null) => void): Off;
    onPageAction(listener: (action: PageMenuAction) => void): Off;
    reportPageActions(actions: readonly FileMenuItem[]): Promise<void>;
  };
  readonly programWindows: {
    openAnother(): Promise<void>;
    isLastUsed(): Promise<boolean>;
    /** Closes every other window without asking its page; settles once they are gone. */
    closeOthers(): Promise<void>;
    onLastUsedChange(listener: (isLastUsed: boolean) => void): Off;
    /** Tells that this window can alert new messages from now on, until its page is loaded again. */
    watchesMessages(): Promise<void>;
    /** Whether this is the one window that shows alerts: of those that watch for messages, the one used last. */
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
    /** How far the site's clock is ahead of this computer's. */
    siteAheadMs(): Promise<number>;
  };
  readonly folderPicking: {
    /** The computer's WSL distributions. */
    distributions(): Promise<readonly string[]>;
    /** Null when the person closed the dialog. */
    pick(place?: FolderPickPlace): Promise<PickedLocalFolder | FolderPickRefusal | null>;
    make(name: string, place?: FolderPickPlace): Promise<PickedLocalFolder | null>;
    defaultFolder(): Promise<PickedLocalFolder | null>;
  };
  readonly folderRunner: RequestRunner;
  readonly backgroundCommands: { stopAll(): Promise<void> };
  readonly screenRecordings: { stopAll(): Promise<void> };
  readonly folderForgetting: {
    forget(folder: LocalFolderPlace, person: string): Promise<void>;
    keepHeld(folders: readonly LocalFolderPlace[], person: string): Promise<void>;
  };
  readonly localFolder: LocalFolderActions;

  readonly browserRunner: RequestRunner;
  readonly builtInBrowser: {
    focus(input: TakeoverPlace): Promise<void>;
    openSite(input: { conversationId: string; url: string }): Promise<OpenSiteAnswer>;
    available(): Promise<'ready' | 'no_chrome'>;
    takeoverWaits(takeover: TakeoverPlace): Promise<void>;
    takeoverEnds(conversationId: string): Promise<void>;
    workGoesOn(conversationId: string): Promise<void>;
    workEnds(conversationId: string): Promise<void>;
    /** Settles once every earlier person's browser data is deleted. */
    signedInAs(personId: string): Promise<void>;
    clearProfile(): Promise<void>;
    state(conversationId: string): Promise<BrowserTabsState>;
    closeConversation(conversationId: string): Promise<void>;
    /** The ids of the conversations that hold tabs. */
    conversations(): Promise<readonly string[]>;
    onState(listener: (state: BrowserTabsState) => void): Off;
    onAgentOpened(listener: (opened: AgentOpenedTab) => void): Off;
  };
}

type Off = () => void;

export type FindDirection = 'next' | 'previous';

export interface FindBarResult {
  /** The place of the match shown, from 1. */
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
  /** Null for a request whose check failed or that ran before: the site then gets no answer. */
  carryOut(signed: SignedRequest): Promise<RequestAnswer | null>;
  cancel(requestId: string): Promise<void>;
}

/** A folder as the main process answers it; the page adds the key of this computer. */
export type PickedLocalFolder = Omit<PickedFolder, 'computerKey'>;

export interface AgentOpenedTab {
  readonly conversationId: string;
  readonly tabId: string;
}
