import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';

/** A connection that died without a word would otherwise keep back every later message. */
export const MOST_SEND_MS = 60_000;

/**
 * Sends the messages of one place, such as a conversation, one after another. The site dates a message when it comes in,
 * so a quick second one must not overtake the first.
 */
export function createSendsInOrder(timers: Pick<Timers, 'after'> = systemTimers) {
  const inOrder = createOneAfterAnother<string>();
  return <Answer>(send: () => Promise<Answer>, placeId: string): Promise<Answer> =>
    inOrder(() => withinTime(send, MOST_SEND_MS, timers), placeId);
}
