import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import type { StoreApi } from 'zustand/vanilla';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import type { DeviceTroublesStore } from '../local-workspace-store/device-troubles';
import type { LocalWorkspaceStore } from '../local-workspace-store/local-workspace-store';
import type { ChatBackground } from './chat-background';

/**
 * What a page has exactly one of. Apps are handed this record and never import the values behind it, so that
 * each test can give them a page of its own.
 */
export interface PageServices {
  chatBackground: ChatBackground;
  /** The three stores bring the sync client with them, so they load on first use. Loading one does not open it. */
  workspaceStore(): Promise<LocalWorkspaceStore>;
  localChatStore(): Promise<LocalChatReader>;
  documentStore(): Promise<DocumentStoreOverWorkspace>;
  deviceTroubles: DeviceTroublesStore;
  notificationPermission: StoreApi<NotificationPermissionState>;
  bringToFront(): void;
  /** Opens an address of the program when an alert is pressed. */
  openAddress(address: string): void;
  /** Whether this window is the one that shows alerts. */
  alertsHere(): boolean;
  signOutHasBegun(): boolean;
}
