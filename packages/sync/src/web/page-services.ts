/*
 * Assembles the page's services from its configured parts, the stored chat config, its device
 * troubles and its notification permission. Both local stores are passed as functions that import
 * them when called.
 */
import { notificationPermissionStore } from '@velmora/core/web/notification/notification-permission';
import { createOwnerCopyStore } from '@velmora/core/web/owner-copy/owner-copy-store';
import { pageAlertsHere, pageParts } from './configured-page';
import { createPageServices } from './create-page-services';
import { pageDeviceTroubles } from './page-device-troubles';

/** The page's own services. The client passes them to the shell in a React context. */
export const pageServices = createPageServices({
  pageParts,
  configCopy: createOwnerCopyStore('chat-config'),
  // A static import here would load the sync client together with the shell.
  workspaceStore: async () => (await import('./page-local-workspace-store')).pageLocalWorkspaceStore,
  localChatStore: async () => (await import('./page-local-chat-store')).pageLocalChatStore,
  deviceTroubles: pageDeviceTroubles,
  notificationPermission: notificationPermissionStore,
  alertsHere: pageAlertsHere,
});
