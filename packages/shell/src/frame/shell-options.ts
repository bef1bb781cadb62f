import type { NavigationApp } from '@velmora/core/workspace/navigation-apps';
import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import type { WorkspaceAppEntry } from '../services/services';

/** The apps that a client offers. For the address of any other app, only the rail is shown. */
export interface WorkspaceAppList {
  apps: Partial<Record<WorkspaceAppName, WorkspaceAppEntry>>;
}

/** The options with which a client can change the shell. */
export interface ShellOptions {
  /** Where the rail's toggle is drawn. The default is "rail". */
  railToggle?: 'rail' | 'title-bar';
  /** Calls the listener each time the client asks to sign out. Returns the function that unsubscribes it. */
  signOutRequests?(listener: () => void): () => void;
  /** Apps that are shown on the rail after those that every client has. */
  railAppsAfter?: readonly NavigationApp[];
}
