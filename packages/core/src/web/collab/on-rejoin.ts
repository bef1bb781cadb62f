import { SUBSCRIBED_EVENT, type PrivateChannel } from './collab-socket';

/**
 * Calls `mayHaveMissed` each time that the channel is joined again after the connection was lost. What the site sent in
 * between never arrives, so whatever the channel keeps up to date must be read again. Must be called right after the
 * channel was joined.
 */
export function onRejoin(channel: Pick<PrivateChannel, 'listen'>, mayHaveMissed: () => void): void {
  let hasJoined = false;
  channel.listen(SUBSCRIBED_EVENT, () => {
    if (hasJoined) mayHaveMissed();
    hasJoined = true;
  });
}
