import { browserNotificationEnvironment } from './notification-environment';
import { createNotificationPermissionStore } from './notification-permission-store';

/** The page's one: a permission that one app asked for shows in every other. */
export const notificationPermissionStore = createNotificationPermissionStore(
  browserNotificationEnvironment(),
);
