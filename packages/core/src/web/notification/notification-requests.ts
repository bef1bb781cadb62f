/*
 * Defines the notification endpoints of the site and the shapes of their answers, and wraps them
 * in plain functions over an HTTP client. Each function passes its endpoint to `call`, whose
 * answer has the type of the endpoint's shape. In a row, an invalid icon, body, time or
 * destination is replaced by an empty value, while the id, the read flag and the title have no
 * such replacement.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';

/** What a notification opens. The other fields depend on `app`. */
const destinationShape = v.object({
  app: v.string(),
  view_id: v.nullish(idAsText),
  path: v.nullish(v.string()),
  url: v.nullish(v.string()),
});

/** Notifications of unknown kinds are shown like any other. */
const rowShape = v.object({
  id: idAsText,
  read: v.boolean(),
  /** The name of the icon. */
  icon: v.fallback(v.string(), ''),
  title: v.string(),
  body: v.fallback(v.string(), ''),
  created_at: v.fallback(v.nullable(v.string()), null),
  go: v.fallback(v.nullable(destinationShape), null),
});

const unreadShape = v.object({ unread: v.number() });
/**
 * Spreads the entries of `unreadShape`, so that the list carries its rows and the unread number
 * side by side in one object.
 */
const listShape = v.object({ data: rowsOf(rowShape), ...unreadShape.entries });

/**
 * The types are inferred from the shapes, so a change to a shape also changes what callers see.
 */
export type NotificationDestination = v.InferOutput<typeof destinationShape>;
export type NotificationRow = v.InferOutput<typeof rowShape>;
export type NotificationList = v.InferOutput<typeof listShape>;

const BASE = '/notification/api/notifications';

export const notificationEndpoints = {
  list: endpoint({ method: 'GET', path: BASE, answer: listShape }),
  markRead: endpoint({
    method: 'PATCH',
    path: `${BASE}/:id/read`,
    whenLost: 'again',
    answer: unreadShape,
  }),
  markAllRead: endpoint({
    method: 'PATCH',
    path: `${BASE}/read-all`,
    whenLost: 'again',
    does: 'act',
    answer: unreadShape,
  }),
};

export interface NotificationRequests {
  fetchNotifications(): Promise<NotificationList>;
  /** Both functions return the new number of unread notifications. */
  markNotificationRead(id: string): Promise<number>;
  markAllNotificationsRead(): Promise<number>;
}

export function createNotificationRequests(http: Pick<HttpClient, 'json'>): NotificationRequests {
  return {
    fetchNotifications: () => call(http, notificationEndpoints.list),
    // The key `id` matches `:id` in the path of the endpoint. Only the number is passed on, not
    // the object around it.
    markNotificationRead: async (id) =>
      (await call(http, notificationEndpoints.markRead, { params: { id } })).unread,
    markAllNotificationsRead: async () => (await call(http, notificationEndpoints.markAllRead)).unread,
  };
}
