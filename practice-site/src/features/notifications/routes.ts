/*
 * Lets a person list their own notifications and mark one or all of them read. The handlers work
 * straight on the notifications table and answer with an unread count, which the list and the
 * single mark take afresh from unreadOf.
 */
import {
  listNotifications,
  markAllRead,
  markRead,
} from '@velmora/core/web/notification/notification-requests';
import type { SiteTables } from '../../kit/feature';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';

export const notificationRoutes = [
  serve(listNotifications, ({ person }, { tables }) => ({
    data: tables.notifications
      .where({ personId: person.id })
      .toSorted((one, other) => (other.createdAt ?? '').localeCompare(one.createdAt ?? ''))
      .map(({ personId: _personId, createdAt, ...row }) => ({ ...row, created_at: createdAt })),
    unread: unreadOf(tables, person.id).length,
  })),

  serve(markRead, ({ person, params }, { tables }) => {
    // A missing row gives undefined, which never equals a person's id, so an unknown id and
    // somebody else's notification get the same 404.
    if (tables.notifications.get(params.id)?.personId !== person.id) return refusal(404, '找不到這則通知。');
    tables.notifications.patch(params.id, { read: true });
    return { unread: unreadOf(tables, person.id).length };
  }),

  serve(markAllRead, ({ person }, { tables }) => {
    for (const { id } of unreadOf(tables, person.id)) tables.notifications.patch(id, { read: true });
    return { unread: 0 };
  }),
];

const unreadOf = (tables: SiteTables, personId: string) =>
  tables.notifications.where({ personId, read: false });
