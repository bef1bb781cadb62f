import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';
import type { QuickStart } from '@velmora/core/workspace/quick-start';
import type { Toast } from '@velmora/core/workspace/toast';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import type { KeptViews } from '@velmora/sync/custom-table/kept-views';
import type { RowBodyCache } from '@velmora/sync/custom-table/row-body-cache';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import type { ComponentType } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import type { LoadingBarState } from '../frame/loading-bar/loading-bar-store';
import type { ToastStoreState } from '../frame/toast/toast-store';
import type { RailLayoutState } from '../rail/rail-layout';

/** What a Workspace App knows of the page it was opened on. */
export interface WorkspacePage {
  pageData: StartUpData;
  /** The client's own name, the second half of the window title. */
  appTitle: string;
  /** The path on which the page was loaded. */
  bootPath: string;
  /** The document page that the site opened this page on; it counts only while the address is still `bootPath`. */
  openPageId: string | null;
  quickStart: QuickStart<Record<string, unknown>>;
}

/** How many pixels of the page the Navigation Rail takes. */
export interface RailInset {
  get(): number;
  /** Calls the listener with each new width. The returned function stops it. */
  subscribe(listener: (width: number) => void): () => void;
}

export interface ToastService {
  /** The returned function takes the Toast away. */
  show(toast: Toast): () => void;
}

/** Moves may overlap: the bar ends once `finish` was called for each `start`. */
export interface LoadingService {
  start(): void;
  finish(): void;
}

/** What the shell hands every Workspace App. An app reaches the shell through nothing else. */
export interface WorkspaceServices {
  railInset: RailInset;
  socket: SocketHolder;
  tableChangeMarks?: TableChangeMarkSource;
  rowBodyCache?: RowBodyCache;
  keptViews?: KeptViews;
  connectivity?: Connectivity;
  toast: ToastService;
  loading: LoadingService;
  features: readonly string[];
  /** The shell's own 「登出」. This and the next are only set in the services that the apps are given. */
  signOut?(): void;
  /** Signs out without a question, for whoever has asked it before something that cannot be undone. */
  signOutOnceAsked?(): void;
}

/** "incomplete": the device is cleared, but the site still holds its session. */
export type SignOutOutcome = 'signed-out' | 'needs-connection' | 'incomplete';

export interface SignInCheck {
  /** "reload": somebody else signed in, so the page must load again. */
  check(): Promise<'reload' | null>;
}

/** Watches which build of the client the site serves. */
export interface ReleaseWatch {
  /** Whether the site serves a newer build than the page runs. */
  isOut(): boolean;
  onOut(listener: () => void): () => void;
  check(): void | Promise<void>;
}

/** What a client does for the shell beside its http client. A client leaves out what it does not offer. */
export interface ClientWork {
  signInCheck?: SignInCheck;
  keepOffline?(personId: string): void | Promise<void>;
  startChatBackground?(): void | Promise<void>;
  /** Told the address of each picture of the site that is drawn as a gray block. */
  onGrayBlock?(address: string): void;
  connectivity?: Connectivity;
  /** For a client that runs in a browser. The desktop program updates itself, so it leaves this out. */
  releaseWatch?: ReleaseWatch;
  signOutHasBegun?(): boolean;
  /** Loads the page again. */
  reload(): void;
}

/** The shell's own services, which no Workspace App reads. */
export interface ShellServices extends ClientWork {
  workspace: WorkspaceServices;
  railLayout: StoreApi<RailLayoutState>;
  toasts: StoreApi<ToastStoreState>;
  loadingBar: StoreApi<LoadingBarState>;
  notifications: StoreApi<NotificationsState>;
  http: HttpClient;
  /** Says in a Toast when the sign-out did not finish. */
  logOut(): Promise<SignOutOutcome>;
  socket: SocketHolder;
}

/** A client's entry for one Workspace App. */
export interface WorkspaceAppEntry {
  load(): Promise<{ default: ComponentType }>;
  /** The app's name in the window title. */
  title: string;
  /** Drawn in the app's place while its code loads. */
  placeholder?: ComponentType;
  /** It draws nothing before the chat's config is read. */
  waitsForChatConfig?: boolean;
}
