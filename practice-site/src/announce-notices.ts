import type { LiveSocket } from './live-socket';
import type { SiteTables } from './tables';

const NOTIFICATION = 'notification.created';

/** Tells a person's windows of each new notice, and of those read elsewhere. */
export function announceNotices(tables: SiteTables, live: LiveSocket): void {
  tables.notifications.onChange(({ id, row, was }) => {
    const { personId } = (row ?? was)!;
    live.broadcast(`App.User.User.${personId}`, NOTIFICATION, { id });
  });
}
