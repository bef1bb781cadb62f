/*
 * Runs push registration and the diagnostics against a browser and site made of plain objects.
 * Both write to one log, so a test can check the order of browser calls and requests together.
 * Errors that the code logs instead of throwing are caught by the console watcher and expected by
 * their text.
 */
import { systemTimers } from '../../time/timers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import type { HttpClient } from '../../http/http-client';
import type { NotificationEnvironment } from '../notification/notification-environment';
import { readPushDiagnostics } from './push-diagnostics';
import { registerPush, type PushServiceWorker } from './web-push';

/**
 * Every capability is present here, so each test overrides just the one it is about.
 */
const environment: NotificationEnvironment = {
  hasNotificationApi: () => true,
  permission: () => 'granted',
  isSecureContext: () => true,
  requestPermission: async () => 'granted',
  hasPushManager: () => true,
  hasServiceWorker: () => true,
  hostname: () => 'site.example',
  bringToFront() {},
  alertsHere: () => true,
};

/**
 * The default key contains both characters in which the URL-safe alphabet differs, so the decoding
 * is tested along with the rest.
 */
function openBrowser({ key = '-_8', saves = true } = {}) {
  const log: string[] = [];
  const subscription = {
    // push returns the new length of the list, so the comparison logs the call and yields the true
    // that unsubscribe has to resolve to.
    unsubscribe: async () => log.push('unsubscribe') > 0,
    toJSON: () => ({ endpoint: 'e' }),
  };
  const registration = {
    pushManager: {
      getSubscription: async () => subscription,
      async subscribe({ applicationServerKey }: PushSubscriptionOptionsInit) {
        // Logs the bytes of the key rather than its text, which shows what the browser would
        // really receive.
        log.push(`subscribe ${(applicationServerKey as Uint8Array).join()}`);
        return subscription;
      },
    },
  };
  const serviceWorker: PushServiceWorker = {
    ready: Promise.resolve(),
    register: async () => registration,
    getRegistration: async () => registration,
  };
  const send = async (path: string) => {
    log.push(path);
    // Only saving the subscription fails; the request for the key still succeeds.
    if (path.endsWith('subscribe') && !saves) throw new Error('500');
    return Response.json({ public_key: key });
  };
  const http: HttpClient = {
    send,
    json: async (path) => (await send(path)).json(),
    timers: systemTimers,
  };
  return { log, registration, parts: { environment, serviceWorker, http } };
}

test('replaces the old subscription by one with the current key, and keeps it even if the site could not be told', async () => {
  const { expectError } = watchConsoleErrors();
  const { log, registration, parts } = openBrowser({ saves: false });
  // The registration is returned although saving failed, because that error is handled inside the
  // subscribing step.
  expect(await registerPush(parts)).toBe(registration);
  // The last request is repeated.
  expect([...new Set(log)]).toEqual([
    '/api/vapid/key',
    'unsubscribe',
    'subscribe 251,255',
    '/api/vapid/subscribe',
  ]);
  await expectError('儲存訂閱時發生錯誤');
});

test('does not subscribe on a .local host or without a key', async () => {
  const { expectError } = watchConsoleErrors();
  const { log, parts } = openBrowser({ key: '' });
  expect(
    await registerPush({ ...parts, environment: { ...environment, hostname: () => 'site.local' } }),
  ).toBeNull();
  await registerPush(parts);
  // Both calls share this log. The .local host is turned away before any request, so the single
  // entry comes from the second call, which stops at the empty key.
  expect(log).toEqual(['/api/vapid/key']);
  await expectError('VAPID public key 為空');
});

test('the diagnostics distinguish a missing interface, a missing service worker and a failed check', async () => {
  const { serviceWorker } = openBrowser().parts;
  const read = async (changes: Partial<PushServiceWorker> | null, over = environment) => {
    // Null is passed on as a missing service worker, while an object replaces single methods of
    // the working one.
    const found = await readPushDiagnostics(over, changes && { ...serviceWorker, ...changes });
    return [found.permissionState, found.swRegistration, found.pushSubscription].join();
  };
  expect(await read({})).toBe('granted,registered,subscribed');
  expect(await read({ getRegistration: async () => undefined })).toBe('granted,not registered,no SW');
  expect(await read({ getRegistration: () => Promise.reject(new Error()) })).toBe('granted,error,error');
  // The environment still reports service worker support here, so the last two values come from
  // the null service worker alone.
  expect(await read(null, { ...environment, hasNotificationApi: () => false })).toBe(
    'not supported,not supported,not supported',
  );
});
