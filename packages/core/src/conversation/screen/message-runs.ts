import { getDateKey, serverTimeMs } from '../../time/time-words';
import type { Message } from '../message';

/** After a pause of this length the sender's name is shown again, because the time is only shown beside it. */
const RUN_PAUSE_MS = 15 * 60_000;

/** Thread replies are shown in the thread panel, not in the message list. */
export function isThreadReply(message: Pick<Message, 'parent_id'>): boolean {
  return Boolean(message.parent_id);
}

/** The index of the message that the list shows above the one at `index`, or -1. */
export function indexAbove(messages: readonly Message[], index: number): number {
  let above = index - 1;
  while (above >= 0 && isThreadReply(messages[above]!)) above--;
  return above;
}

export function showsDateAt(messages: readonly Message[], index: number): boolean {
  const above = messages[indexAbove(messages, index)];
  return !above || getDateKey(above.created_at) !== getDateKey(messages[index]!.created_at);
}

export function showsSenderAt(messages: readonly Message[], index: number): boolean {
  const message = messages[index]!;
  const above = messages[indexAbove(messages, index)];
  if (!above || above.sender_type !== message.sender_type || above.sender_id !== message.sender_id)
    return true;
  const pause = (serverTimeMs(message.created_at) ?? 0) - (serverTimeMs(above.created_at) ?? 0);
  return pause >= RUN_PAUSE_MS || showsDateAt(messages, index);
}
