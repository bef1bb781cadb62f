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

/** What a Workspace App knows about the page in which it was opened. */
export interface WorkspacePage {
  pageData: StartUpData;
  /** The client's own name, which is the second half of the window title. */
  appTitle: string;
  /** The path with which the page was loaded. */
  bootPath: string;
  /** The document that the site has opened with this page. Only valid while the address is still `bootPath`. */
  openPageId: string | null;
  quickStart: QuickStart<Record<string, unknown>>;
}

/** The width in pixels by which the Navigation Rail makes the page narrower. */
export interface RailInset {
  get(): number;
  /** Calls the listener with each new width. Returns the function that unsubscribes it. */
  subscribe(listener: (width: number) => void): () => void;
}

export interface ToastService {
  /** Shows a toast. Returns the function that removes it. */
  show(toast: Toast): () => void;
}

/** Navigations may overlap. The bar ends when `finish` was called once for each `start`. */
export interface LoadingService {
  start(): void;
  finish(): void;
}

/** Everything that a Workspace App can use of the shell. */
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
  /** The shell's own 「登出」. This function and the next one only exist in the services that apps get. */
  signOut?(): void;
  /** Signs out without a question, for callers that have already asked the person. */
  signOutWithoutAsking?(): void;
}

/** "incomplete" means that the device was cleared, but the session still exists on the site. */
export type SignOutOutcome = 'signed-out' | 'needs-connection' | 'incomplete';

export interface SignInCheck {
  /** "reload" means that somebody else has signed in, so the page must be reloaded. */
  check(): Promise<'reload' | null>;
}

/** Watches which build of the client the site serves. */
export interface ReleaseWatch {
  /** Whether the site has a newer build than this page. */
  hasNewerBuild(): boolean;
  onNewerBuild(listener: () => void): () => void;
  check(): void | Promise<void>;
}

/**
 * What a client provides to the shell in addition to its HTTP client. A client leaves out what it does not support.
 */
export interface ClientWork {
  signInCheck?: SignInCheck;
  keepOffline?(personId: string): void | Promise<void>;
  startChatBackground?(): void | Promise<void>;
  /** Called with the address of each picture of the site that is shown as a gray area. */
  onGrayBlock?(address: string): void;
  connectivity?: Connectivity;
  /** For clients that run in a browser. The desktop program updates itself, so it does not provide this. */
  releaseWatch?: ReleaseWatch;
  signOutHasBegun?(): boolean;
  /** Reloads the page. */
  reload(): void;
}

/** The services that only the shell uses, and no Workspace App. */
export interface ShellServices extends ClientWork {
  workspace: WorkspaceServices;
  railLayout: StoreApi<RailLayoutState>;
  toasts: StoreApi<ToastStoreState>;
  loadingBar: StoreApi<LoadingBarState>;
  notifications: StoreApi<NotificationsState>;
  http: HttpClient;
  /** Shows a toast if the sign-out was not completed. */
  logOut(): Promise<SignOutOutcome>;
  socket: SocketHolder;
}

/** A client's entry for one Workspace App. */
export interface WorkspaceAppEntry {
  load(): Promise<{ default: ComponentType }>;
  /** The app's name in the window title. */
  title: string;
  /** Drawn instead of the app while its code is loading. */
  placeholder?: ComponentType;
  /** Whether the app draws nothing until the chat's config was read. */
  waitsForChatConfig?: boolean;
}
