import { isRecord } from '../value/is-record';

/**
 * The private channel of this person. Only the shell may leave it, because that removes all listeners of the page.
 * Other code must only remove its own listeners.
 *
 * It reports new notifications, requests to the person's computers and the progress of bulk changes. The site names
 * these events as it likes, so each listener receives all and decides by their content.
 */
export const personalChannelName = (userId: string): string => `App.User.User.${userId}`;

/** Whether the event is about a request to a computer (`computer_key`) or a bulk change (`dataset_view_id`). */
export const isAboutWork = (body: unknown): boolean =>
  isRecord(body) && ('computer_key' in body || 'dataset_view_id' in body);
