/*
 * Takes a snapshot of what the browser offers for push notifications and how far this page has got
 * with them. The synchronous facts come from the environment. The registration and its
 * subscription are looked up one after the other, because the subscription hangs on the
 * registration, and both results are merged into one object.
 */
import type { NotificationEnvironment } from '../notification/notification-environment';
import { SERVICE_WORKER_SCRIPT, type PushServiceWorker } from './web-push';

export interface PushDiagnostics {
  permissionState: NotificationPermission | 'not supported' | 'unknown';
  isSecure: boolean;
  hasNotification: boolean;
  hasPushManager: boolean;
  hasServiceWorker: boolean;
  swRegistration: 'registered' | 'not registered' | 'not supported' | 'error' | 'checking...';
  pushSubscription: 'subscribed' | 'not subscribed' | 'no SW' | 'not supported' | 'error' | 'checking...';
}

export const UNREAD_PUSH_DIAGNOSTICS: PushDiagnostics = {
  permissionState: 'unknown',
  isSecure: false,
  hasNotification: false,
  hasPushManager: false,
  hasServiceWorker: false,
  swRegistration: 'checking...',
  pushSubscription: 'checking...',
};

/** Never rejects. */
export async function readPushDiagnostics(
  environment: NotificationEnvironment,
  serviceWorker: PushServiceWorker | null,
): Promise<PushDiagnostics> {
  // Kept in a constant because it also decides whether the permission is read at all; without the
  // interface the state is "not supported".
  const hasNotification = environment.hasNotificationApi();
  const hasServiceWorker = environment.hasServiceWorker();
  return {
    permissionState: hasNotification ? environment.permission() : 'not supported',
    isSecure: environment.isSecureContext(),
    hasNotification,
    hasPushManager: environment.hasPushManager(),
    hasServiceWorker,
    ...(await readRegistration(hasServiceWorker ? serviceWorker : null)),
  };
}

async function readRegistration(
  serviceWorker: PushServiceWorker | null,
): Promise<Pick<PushDiagnostics, 'swRegistration' | 'pushSubscription'>> {
  // Null stands both for a browser without service workers and for a caller that passed none.
  if (!serviceWorker) return { swRegistration: 'not supported', pushSubscription: 'not supported' };
  try {
    const registration = await serviceWorker.getRegistration(SERVICE_WORKER_SCRIPT);
    if (!registration) return { swRegistration: 'not registered', pushSubscription: 'no SW' };
    // Only looks up an existing subscription and never creates one, so reading the diagnostics
    // changes nothing.
    const subscription = await registration.pushManager.getSubscription();
    return { swRegistration: 'registered', pushSubscription: subscription ? 'subscribed' : 'not subscribed' };
  } catch {
    return { swRegistration: 'error', pushSubscription: 'error' };
  }
}
