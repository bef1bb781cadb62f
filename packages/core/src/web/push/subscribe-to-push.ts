/*
 * Gives the browser a fresh push subscription made with the site's current key, then reports it to
 * the site. The order matters: the key is fetched first, so a missing key leaves the old
 * subscription untouched, and the old one is removed before the new one is made.
 */
import * as v from 'valibot';
import { logError } from '../../http/log-error';
import { call, endpoint } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';

export const pushEndpoints = {
  key: endpoint({
    method: 'GET',
    path: '/api/vapid/key',
    answer: v.object({ public_key: v.nullish(v.string()) }),
  }),
  subscribe: endpoint({
    method: 'POST',
    path: '/api/vapid/subscribe',
    body: v.object({
      endpoint: v.optional(v.string()),
      expirationTime: v.nullish(v.number()),
      keys: v.optional(v.record(v.string(), v.string())),
    }),
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
};

type Subscription = Pick<PushSubscription, 'unsubscribe' | 'toJSON'>;

/** The part of a `ServiceWorkerRegistration` that is used here. */
export interface PushRegistration {
  pushManager: {
    getSubscription(): Promise<Subscription | null>;
    subscribe(options: PushSubscriptionOptionsInit): Promise<Subscription>;
  };
}

/** Never rejects, but logs a failure. */
export async function subscribeToPush({ pushManager }: PushRegistration, http: HttpClient): Promise<void> {
  try {
    const { public_key: key } = await call(http, pushEndpoints.key);
    if (!key) return logError('[Notification] VAPID public key 為空');
    // The old subscription may use a key that the site has replaced.
    await (await pushManager.getSubscription())?.unsubscribe();
    const subscription = await pushManager.subscribe({
      userVisibleOnly: true,
      applicationServerKey: bytesOf(key),
    });
    // Has its own catch so that a failed save is logged under its own message; the browser's new
    // subscription stays in place.
    await call(http, pushEndpoints.subscribe, { body: subscription.toJSON() }).catch((error: unknown) => {
      logError('[Notification] 儲存訂閱時發生錯誤:', error);
    });
  } catch (error) {
    logError('[Notification] Push 訂閱失敗:', error);
  }
}

/**
 * Converts the URL-safe alphabet to the one that atob reads, then takes one byte per character.
 * For example "-_8" becomes "+/8", which decodes to the bytes 251 and 255.
 */
function bytesOf(base64Url: string): Uint8Array<ArrayBuffer> {
  const binary = atob(base64Url.replaceAll('-', '+').replaceAll('_', '/'));
  return Uint8Array.from(binary, (character) => character.charCodeAt(0));
}
