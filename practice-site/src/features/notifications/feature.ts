/*
 * Keeps notifications in a table and lets each person list them and mark them as read. Every route
 * answers with the number still unread, so a client need not count. The routes only write the
 * table; the listener set up in start sees the change and broadcasts it to the person's channel.
 */
import {
  notificationEndpoints,
  type NotificationDestination,
} from '@velmora/core/web/notification/notification-requests';
import { defineFeature, type Seed, type SiteTables } from '../../kit/feature';
import { channelOfPerson } from '../../kit/live-channel';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';

/**
 * The list leaves out personId and sends createdAt as created_at; the other fields go out under
 * their own names.
 */
interface NotificationRow {
  id: string;
  personId: string;
  read: boolean;
  icon: string;
  title: string;
  body: string;
  /**
   * A row with null sorts as an empty text, so it comes last, below all that have a time.
   */
  createdAt: string | null;
  go: NotificationDestination | null;
}

/**
 * Merges the table into the SiteRows type of the kit, so that tables.notifications has a type. It
 * does nothing at run time.
 */
declare module '../../kit/feature' {
  interface SiteRows {
    notifications: NotificationRow;
  }
}

const notificationRoutes = [
  serve(notificationEndpoints.list, ({ person }, { tables }) => ({
    data: tables.notifications
      .where({ personId: person.id })
      .toSorted((one, other) => (other.createdAt ?? '').localeCompare(one.createdAt ?? ''))
      .map(({ personId: _personId, createdAt, ...row }) => ({ ...row, created_at: createdAt })),
    unread: unreadOf(tables, person.id).length,
  })),

  serve(notificationEndpoints.markRead, ({ person, params }, { tables }) => {
    // An unknown id gives undefined here, so it gets the same 404 as a notification of somebody
    // else.
    if (tables.notifications.get(params.id)?.personId !== person.id) return refusal(404, '找不到這則通知。');
    tables.notifications.patch(params.id, { read: true });
    // Counted after the patch, so the notification just read is no longer in the number.
    return { unread: unreadOf(tables, person.id).length };
  }),

  serve(notificationEndpoints.markAllRead, ({ person }, { tables }) => {
    // Only unread rows are patched, so those already read cause no change and no broadcast.
    for (const { id } of unreadOf(tables, person.id)) tables.notifications.patch(id, { read: true });
    return { unread: 0 };
  }),
];

const unreadOf = (tables: SiteTables, personId: string) =>
  tables.notifications.where({ personId, read: false });

const notificationsSeed: Seed = {
  // All three belong to lin and two are unread, so the first list shows 2 unread. By time they
  // appear as n1, n3, n2, not in the order in which they are put.
  plant({ tables, ago }) {
    tables.notifications.put({
      id: 'n1',
      personId: 'lin',
      read: false,
      icon: 'bell',
      title: '陳柏翰提到了你',
      body: '木作的報價單已經放進專案文件，請看一下第三頁。',
      createdAt: ago(12),
      go: { app: 'link', path: '/document' },
    });
    tables.notifications.put({
      id: 'n2',
      personId: 'lin',
      read: true,
      icon: 'calendar',
      title: '明天的會議改到下午兩點',
      body: '地點不變，仍在二樓會議室。',
      createdAt: ago(60 * 26),
      go: { app: 'calendar' },
    });
    tables.notifications.put({
      id: 'n3',
      personId: 'lin',
      read: false,
      icon: 'workflow',
      title: '每週進度整理好了',
      body: '工作流「週報」剛剛跑完。',
      createdAt: ago(60 * 5),
      go: { app: 'link', path: '/workflow' },
    });
  },
};

export default defineFeature({
  routes: notificationRoutes,
  seeds: { notifications: notificationsSeed },
  // The person comes from the new row, or from the former one if the row is gone. Only the id is
  // broadcast, so a window has to ask for the content itself.
  start({ tables, live }) {
    // All windows of a person are told when a notification arrives, and when it was read in one of them.
    tables.notifications.onChange(({ id, row, was }) =>
      live.broadcast(channelOfPerson((row ?? was)!.personId), 'notification.created', { id }),
    );
  },
});
