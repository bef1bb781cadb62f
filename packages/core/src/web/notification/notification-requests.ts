import type { HttpClient } from '../../http/http-client';

/** Where a notice leads: `app` is a word, and the rest are that word's own fields. */
export interface NotificationDestination {
  app: string;
  view_id?: string | null;
  path?: string | null;
  url?: string | null;
}

/** A notice as the site answers it. Kinds that are new to this build are drawn like any other. */
export interface NotificationRow {
  id: string;
  read: boolean;
  /** The name of the icon to draw. */
  icon: string;
  title: string;
  body: string;
  created_at: string | null;
  go: NotificationDestination | null;
}

export interface NotificationList {
  data: NotificationRow[];
  unread: number;
}

export interface NotificationRequests {
  fetchNotifications(): Promise<NotificationList>;
  /** Both marks answer the new unread count. */
  markNotificationRead(id: string): Promise<number>;
  markAllNotificationsRead(): Promise<number>;
}

const NOTIFICATIONS = '/notification/api/notifications';

export function createNotificationRequests(http: Pick<HttpClient, 'json'>): NotificationRequests {
  const mark = async (path: string) => {
    const { unread } = await http.json<{ unread: number }>(path, { method: 'PATCH' });
    return unread;
  };
  return {
    fetchNotifications: () => http.json<NotificationList>(NOTIFICATIONS),
    markNotificationRead: (id) => mark(`${NOTIFICATIONS}/${encodeURIComponent(id)}/read`),
    markAllNotificationsRead: () => mark(`${NOTIFICATIONS}/read-all`),
  };
}
