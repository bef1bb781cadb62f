import { defineFeature } from '../../kit/feature';
import { channelOfPerson } from '../../kit/live-channel';
import { notificationRoutes } from './routes';
import type { NotificationRow } from './rows';
import { notificationsSeed } from './seed';

declare module '../../kit/feature' {
  interface SiteRows {
    notifications: NotificationRow;
  }
  interface SiteSeeds {
    notifications: true;
  }
}

export default defineFeature({
  routes: notificationRoutes,
  seeds: { notifications: notificationsSeed },
  start({ tables, live }) {
    // A person's windows are told of each new notice, and of those that were read in another window.
    tables.notifications.onChange(({ id, row, was }) =>
      live.broadcast(channelOfPerson((row ?? was)!.personId), 'notification.created', { id }),
    );
  },
});
