import {
  createMessageHistory,
  type MessageHistory,
  type MessageKind,
} from '@velmora/sync/conversation/message-history';
import type { LocalMessageSource } from './local-message-store';

/**
 * Reads the messages of the open conversation. All reads between its opening and closing have the same signal, and
 * reuse the messages that were read before.
 */
export function readOpenHistory(kind: MessageKind): LocalMessageSource['read'] {
  const historyOfOpening = new WeakMap<AbortSignal, MessageHistory>();
  return (queries, conversationId, options) => {
    const history = historyOfOpening.get(options.signal) ?? createMessageHistory(conversationId, kind);
    historyOfOpening.set(options.signal, history);
    return history.read(queries, options);
  };
}
