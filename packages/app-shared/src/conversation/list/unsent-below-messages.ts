import type { Message } from '@velmora/core/conversation/message';
import { serverTimeMs } from '@velmora/core/time/time-words';
import type { UnsentMessage } from '../send-box/unsent-messages';

/**
 * Returns the unsent messages that are shown below each message, by the time at which they were sent. In an empty list,
 * all of them are under null.
 */
export function unsentBelowMessages(
  unsent: readonly UnsentMessage[],
  messages: readonly Message[],
  isShown: (message: Message) => boolean = () => true,
): ReadonlyMap<Message | null, UnsentMessage[]> {
  if (unsent.length === 0) return NONE;
  const shown = messages.filter(isShown);
  return Map.groupBy(unsent, ({ sentAt }) => {
    const isEarlier = ({ created_at }: Message) => (serverTimeMs(created_at) ?? 0) <= Date.parse(sentAt);
    return shown.findLast(isEarlier) ?? shown[0] ?? null;
  });
}

const NONE: ReadonlyMap<Message | null, UnsentMessage[]> = new Map();
