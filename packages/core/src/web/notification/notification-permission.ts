import { browserNotificationEnvironment } from './notification-environment';
import { createNotificationPermissionStore } from './notification-permission-store';

/** The only store of the page, so that a permission takes effect in every app. */
export const notificationPermissionStore = createNotificationPermissionStore(
  browserNotificationEnvironment(),
);
