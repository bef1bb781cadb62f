/*
 * Gives the shape of one stored notification, with null for no creation time or destination.
 */
import type { NotificationDestination } from '@velmora/core/web/notification/notification-requests';

export interface NotificationRow {
  id: string;
  personId: string;
  read: boolean;
  icon: string;
  title: string;
  body: string;
  createdAt: string | null;
  go: NotificationDestination | null;
}
