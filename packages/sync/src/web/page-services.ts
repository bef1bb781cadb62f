import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import type { StoreApi } from 'zustand/vanilla';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import type { DeviceTroublesStore } from '../local-workspace-store/device-troubles';
import type { LocalWorkspaceStore } from '../local-workspace-store/local-workspace-store';
import type { WaitingQuestions } from '../ai-agent/waiting-questions';
import type { ChatBackground } from './chat-background';

/**
 * The objects of which a page has exactly one. Apps get this record and never import the objects themselves, so that
 * each test can provide its own.
 */
export interface PageServices {
  chatBackground: ChatBackground;
  /**
   * The three stores include the sync client, so they are loaded at their first use. Loading a store does not open
   * it.
   */
  workspaceStore(): Promise<LocalWorkspaceStore>;
  localChatStore(): Promise<LocalChatReader>;
  documentStore(): Promise<DocumentStoreOverWorkspace>;
  deviceTroubles: DeviceTroublesStore;
  /** What the agent waits for, in all AI conversations of the person. */
  waitingQuestions: WaitingQuestions;
  notificationPermission: StoreApi<NotificationPermissionState>;
  bringToFront(): void;
  /** Opens an address of the program, for example when the person clicks an alert. */
  openAddress(address: string): void;
  /** Whether this window is the one that shows alerts. */
  alertsHere(): boolean;
  signOutHasBegun(): boolean;
}
