import type { HttpClient } from '../../http/http-client';
import type { NotificationEnvironment } from '../notification/notification-environment';
import type { NotificationPermissionState } from '../notification/notification-permission-store';
import { subscribeToPush, type PushRegistration } from './subscribe-to-push';

export const SERVICE_WORKER_SCRIPT = '/sw.js';

/** What a client with web push hands its chat apps. The desktop program has none. */
export interface WebPush {
  initializePush(): void | Promise<void>;
  permissionNow(): NotificationPermission;
}

export type PushEnvironment = Pick<
  NotificationEnvironment,
  'hostname' | 'hasServiceWorker' | 'hasPushManager'
>;

/** The part of the page's service worker container that web push uses. */
export interface PushServiceWorker {
  ready: Promise<unknown>;
  register(script: string): Promise<PushRegistration>;
  getRegistration(script: string): Promise<PushRegistration | undefined>;
}

/** Returns whether the permission is granted, whatever became of the registration. */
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

/** A ".local" host has a self-signed certificate, under which no service worker registers. */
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

/** Never rejects. Returns null where push cannot work. */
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
    console.error('[Notification] Service Worker 註冊失敗:', error);
    return null;
  }
}
