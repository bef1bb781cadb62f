import { defineFeature } from '../../kit/feature';
import { channelOfPerson } from '../../kit/live-channel';
import { notificationRoutes } from './routes';
import type { NotificationRow } from './rows';
import { notificationsSeed } from './seed';

declare module '../../kit/feature' {
  interface SiteRows {
    notifications: NotificationRow;
  }
}

export default defineFeature({
  routes: notificationRoutes,
  seeds: { notifications: notificationsSeed },
  start({ tables, live }) {
    // All windows of a person are told when a notification arrives, and when it was read in one of them.
    tables.notifications.onChange(({ id, row, was }) =>
      live.broadcast(channelOfPerson((row ?? was)!.personId), 'notification.created', { id }),
    );
  },
});
