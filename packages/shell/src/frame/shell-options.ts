import type { NavigationApp } from '@velmora/core/workspace/navigation-apps';
import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import type { WorkspaceAppEntry } from '../services/services';

/** The apps that a client offers. An address of any other draws nothing beside the rail. */
export interface WorkspaceAppList {
  apps: Partial<Record<WorkspaceAppName, WorkspaceAppEntry>>;
}

/** How a client lays the shell out. */
export interface ShellOptions {
  /** Where the rail's toggle is drawn: "rail" when not given. */
  railToggle?: 'rail' | 'title-bar';
  /** Calls the listener each time the client asks to sign out. The returned function stops it. */
  signOutRequests?(listener: () => void): () => void;
  /** Stand on the rail after the apps that every client shows. */
  railAppsAfter?: readonly NavigationApp[];
}
