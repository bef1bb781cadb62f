import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';

/** What a notification opens. The other fields depend on `app`. */
const Destination = v.object({
  app: v.string(),
  view_id: v.nullish(idAsText),
  path: v.nullish(v.string()),
  url: v.nullish(v.string()),
});

/** Notifications of unknown kinds are shown like any other. */
const Row = v.object({
  id: idAsText,
  read: v.boolean(),
  /** The name of the icon. */
  icon: v.fallback(v.string(), ''),
  title: v.string(),
  body: v.fallback(v.string(), ''),
  created_at: v.fallback(v.nullable(v.string()), null),
  go: v.fallback(v.nullable(Destination), null),
});

const Unread = v.object({ unread: v.number() });
const List = v.object({ data: rowsOf(Row), ...Unread.entries });

export type NotificationDestination = v.InferOutput<typeof Destination>;
export type NotificationRow = v.InferOutput<typeof Row>;
export type NotificationList = v.InferOutput<typeof List>;

const BASE = '/notification/api/notifications';

export const listNotifications = endpoint({ method: 'GET', path: BASE, answer: List });
export const markRead = endpoint({
  method: 'PATCH',
  path: `${BASE}/:id/read`,
  whenLost: 'again',
  answer: Unread,
});
export const markAllRead = endpoint({
  method: 'PATCH',
  path: `${BASE}/read-all`,
  whenLost: 'again',
  answer: Unread,
});

export interface NotificationRequests {
  fetchNotifications(): Promise<NotificationList>;
  /** Both functions return the new number of unread notifications. */
  markNotificationRead(id: string): Promise<number>;
  markAllNotificationsRead(): Promise<number>;
}

export function createNotificationRequests(http: Pick<HttpClient, 'json'>): NotificationRequests {
  return {
    fetchNotifications: () => call(http, listNotifications),
    markNotificationRead: async (id) => (await call(http, markRead, { params: { id } })).unread,
    markAllNotificationsRead: async () => (await call(http, markAllRead)).unread,
  };
}
