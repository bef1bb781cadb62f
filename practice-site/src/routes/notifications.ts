/*
 * Lets a signed-in person list their notifications and mark one or all of them as read. Each
 * answer carries the unread count, so a client can update its badge without loading the list
 * again.
 */
import type { PracticeSite } from '../practice-site';
import { refusal, type Route } from '../route';
import type { NotificationRow } from '../tables';

/**
 * Newest first. A row without a time counts as an empty string and so comes last.
 */
const noticesOf = (personId: string, site: PracticeSite) =>
  site.tables.notifications
    .where({ personId })
    .toSorted((one, other) => (other.createdAt ?? '').localeCompare(one.createdAt ?? ''));

const unreadOf = (personId: string, site: PracticeSite) =>
  site.tables.notifications.where({ personId, read: false }).length;

const answerRow = ({ id, read, icon, title, body, createdAt, go }: NotificationRow) => ({
  id,
  read,
  icon,
  title,
  body,
  created_at: createdAt,
  go,
});

export const notificationRoutes: Route[] = [
  {
    method: 'GET',
    path: '/notification/api/notifications',
    answer: ({ person }, site) => ({
      body: { data: noticesOf(person.id, site).map(answerRow), unread: unreadOf(person.id, site) },
    }),
  },
  {
    method: 'PATCH',
    path: '/notification/api/notifications/read-all',
    answer: ({ person }, site) => {
      for (const { id } of noticesOf(person.id, site)) site.tables.notifications.patch(id, { read: true });
      return { body: { unread: 0 } };
    },
  },
  {
    method: 'PATCH',
    path: '/notification/api/notifications/:id/read',
    answer: ({ person, parts }, site) => {
      const notice = site.tables.notifications.get(parts.id!);
      // A notification of somebody else gets the same 404 as a missing one, so the answer doesn't
      // reveal that the id exists.
      if (notice?.personId !== person.id) return refusal(404, '找不到這則通知。');
      site.tables.notifications.patch(notice.id, { read: true });
      // Counted after the patch, so this notification is no longer included.
      return { body: { unread: unreadOf(person.id, site) } };
    },
  },
];
