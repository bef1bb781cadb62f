import type { Message } from '@velmora/core/conversation/message';
import { serverTimeMs } from '@velmora/core/time/time-words';
import type { UnsentMessage } from '../send-box/unsent-messages';

/**
 * Returns the unsent messages that are shown below each message, by the time at which they were sent. Under null are those that
 * come last: what still waits for its turn, since it is sent after all that is there, and all of them in an empty list.
 */
export function unsentBelowMessages(
  unsent: readonly UnsentMessage[],
  messages: readonly Message[],
  isShown: (message: Message) => boolean = () => true,
): ReadonlyMap<Message | null, UnsentMessage[]> {
  if (unsent.length === 0) return NONE;
  const shown = messages.filter(isShown);
  return Map.groupBy(unsent, ({ sentAt, triedAt = sentAt, reason }) => {
    if (reason === null) return null;
    const isEarlier = ({ created_at, isHeld }: Message) =>
      !isHeld && (serverTimeMs(created_at) ?? 0) <= Date.parse(triedAt);
    return shown.findLast(isEarlier) ?? shown[0] ?? null;
  });
}

const NONE: ReadonlyMap<Message | null, UnsentMessage[]> = new Map();
