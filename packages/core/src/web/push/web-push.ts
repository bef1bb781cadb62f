import type { HttpClient } from '../../http/http-client';
import { logError } from '../../http/log-error';
import type { NotificationEnvironment } from '../notification/notification-environment';
import type { NotificationPermissionState } from '../notification/notification-permission-store';
import { subscribeToPush, type PushRegistration } from './subscribe-to-push';

export const SERVICE_WORKER_SCRIPT = '/sw.js';

/** Push notifications for the chat apps. Not available in the desktop program. */
export interface WebPush {
  initializePush(): void | Promise<void>;
  permissionNow(): NotificationPermission;
}

export type PushEnvironment = Pick<
  NotificationEnvironment,
  'hostname' | 'hasServiceWorker' | 'hasPushManager'
>;

/** The part of the page's `ServiceWorkerContainer` that is used here. */
export interface PushServiceWorker {
  ready: Promise<unknown>;
  register(script: string): Promise<PushRegistration>;
  getRegistration(script: string): Promise<PushRegistration | undefined>;
}

/** Returns whether permission was given, even if the registration failed. */
export async function enableNotifications({
  permission,
  register,
}: {
  permission: { getState(): Pick<NotificationPermissionState, 'request'> };
  register(): unknown;
}): Promise<boolean> {
  const granted = await permission.getState().request();
  if (granted) await register();
  return granted;
}

/** A ".local" host has a self-signed certificate, with which no service worker can be registered. */
export function canRegisterServiceWorker(environment: PushEnvironment): boolean {
  return !environment.hostname().endsWith('.local') && environment.hasServiceWorker();
}

export function isPushSupported(environment: PushEnvironment): boolean {
  return canRegisterServiceWorker(environment) && environment.hasPushManager();
}

export interface RegisterPushParts {
  environment: PushEnvironment;
  serviceWorker: PushServiceWorker | null;
  http: HttpClient;
}

/** Never rejects. Returns null if push notifications are not possible. */
export async function registerPush({
  environment,
  serviceWorker,
  http,
}: RegisterPushParts): Promise<PushRegistration | null> {
  if (!serviceWorker || !isPushSupported(environment)) return null;
  try {
    const registration = await serviceWorker.register(SERVICE_WORKER_SCRIPT);
    await serviceWorker.ready;
    await subscribeToPush(registration, http);
    return registration;
  } catch (error) {
    logError('[Notification] Service Worker 註冊失敗:', error);
    return null;
  }
}
