/*
 * Connects the push functions, which get what they need as arguments, to the real page, by passing
 * them its notification environment and its service worker container.
 */
import type { StoreApi } from 'zustand/vanilla';
import type { HttpClient } from '../../http/http-client';
import { browserNotificationEnvironment } from '../notification/notification-environment';
import type { NotificationPermissionState } from '../notification/notification-permission-store';
import { readPushDiagnostics, type PushDiagnostics } from './push-diagnostics';
import { enableNotifications, registerPush } from './web-push';

/** Asks for permission and then registers for push notifications. Returns whether permission was given. */
export function enableWebPush(
  http: HttpClient,
  permission: StoreApi<NotificationPermissionState>,
): Promise<boolean> {
  const environment = browserNotificationEnvironment();
  return enableNotifications({
    permission,
    // The container is only looked up when `register` runs, whereas the environment is already
    // fixed by then.
    register: () => registerPush({ environment, serviceWorker: pageServiceWorker(), http }),
  });
}

export function readWebPushDiagnostics(): Promise<PushDiagnostics> {
  return readPushDiagnostics(browserNotificationEnvironment(), pageServiceWorker());
}

/**
 * Null if the browser offers no service workers, as on a page loaded over plain HTTP from a host
 * other than localhost.
 */
export function pageServiceWorker(): ServiceWorkerContainer | null {
  return 'serviceWorker' in navigator ? navigator.serviceWorker : null;
}
