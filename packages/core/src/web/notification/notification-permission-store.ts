/*
 * Keeps the notification permission in a store and asks the browser for it when needed. Results
 * from the browser pass through `take`, which sets the state and its boolean together, while a
 * request that cannot be made or fails ends in `refuse`. The store starts as `default` and does
 * not read the browser until `sync` or `request` is called.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { logError } from '../../http/log-error';
import { currentPermission, isSupported, type NotificationEnvironment } from './notification-environment';

export interface NotificationPermissionState {
  permissionState: NotificationPermission;
  permissionGranted: boolean;
  /** Reads the permission from the browser without asking the person. */
  sync(): void;
  /** Asks the person if they have not decided yet. Returns whether notifications are allowed. Never rejects. */
  request(): Promise<boolean>;
}

export type NotificationPermissionEnvironment = Pick<
  NotificationEnvironment,
  'hasNotificationApi' | 'permission' | 'isSecureContext' | 'requestPermission'
>;

export function createNotificationPermissionStore(
  environment: NotificationPermissionEnvironment,
): StoreApi<NotificationPermissionState> {
  return createStore<NotificationPermissionState>()((set) => {
    const take = (permissionState: NotificationPermission) => {
      const permissionGranted = permissionState === 'granted';
      set({ permissionState, permissionGranted });
      return permissionGranted;
    };
    const refuse = () => {
      set({ permissionState: 'denied' });
      return false;
    };

    return {
      permissionState: 'default',
      permissionGranted: false,
      sync: () => void take(currentPermission(environment)),
      async request() {
        if (!environment.isSecureContext()) {
          console.warn('[Notification] 非安全環境，無法請求通知權限');
          return refuse();
        }
        // Must come before the permission is read, because `Notification.permission` throws in a
        // browser without the API.
        if (!isSupported(environment)) {
          console.warn('[Notification] 瀏覽器不支援通知 API');
          return refuse();
        }
        const decided = environment.permission();
        // Only `default` leads to a question. With `granted` or `denied`, the store just takes
        // over what the browser already knows.
        if (decided !== 'default') return take(decided);
        try {
          // The `await` inside the `try` is needed, so that a rejected question is caught here and
          // `request` still resolves to false.
          return take(await environment.requestPermission());
        } catch (error) {
          logError('[Notification] 請求權限時發生錯誤:', error);
          return refuse();
        }
      },
    };
  });
}
