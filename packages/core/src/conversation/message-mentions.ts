/*
 * Reads mentions out of a message's untyped metadata and checks each field before it is used.
 */
import { isRecord } from '../value/is-record';
import { textOrNull } from '../text/text-or-null';
import type { Message, MessageMention } from './message';

/** The mentions that are stored in a message. Broken entries are left out. */
export function mentionsOf(message: Pick<Message, 'metadata'>): MessageMention[] {
  const stored = message.metadata?.mentions;
  if (!Array.isArray(stored)) return [];
  return stored.filter(isRecord).flatMap(({ kind, id, name }): MessageMention[] => {
    if (kind !== 'member' && kind !== 'workflow') return [];
    // Ids may be stored as numbers or text. They leave as text, so 7 and '7' give the same
    // mention. A missing name becomes '' and does not drop the entry.
    if (typeof id !== 'string' && typeof id !== 'number') return [];
    return [{ kind, id: String(id), name: textOrNull(name) ?? '' }];
  });
}

export function mentionNamesOf(message: Pick<Message, 'metadata'>): string[] {
  return mentionsOf(message).map(({ name }) => name);
}
