import type { Message } from '../message';

export const BLOCK_SIZE = 30;

/** Neighbouring messages that the list draws, or leaves undrawn, together. */
export interface MessageBlock {
  key: string;
  /** The place of its first message in the whole list. */
  start: number;
  messages: readonly Message[];
  /** Its first message's date and sender lines depend on this one. */
  before: Message | undefined;
}

/**
 * Cuts a list into blocks. A message stays in the block that it had in the `previous` cut, so that it keeps its
 * element when others come or go, and a block in which nothing changed keeps its object.
 */
export function messageBlocksOf(messages: readonly Message[], previous: readonly MessageBlock[]): MessageBlock[] {
  // Most changes are at the end. The last block is always cut again, since it may have room left.
  const firstChanged = previous.findIndex((block) => !isUnchanged(block, messages));
  const kept = previous.slice(0, firstChanged);
  const oldBlockOf = new Map<string, MessageBlock>();
  for (const block of previous.slice(kept.length)) {
    for (const message of block.messages) oldBlockOf.set(message.id, block);
  }

  const cuts: { start: number; old?: MessageBlock }[] = [];
  const taken = new Set<MessageBlock>();
  for (let index = previous[kept.length]?.start ?? 0; index < messages.length; index++) {
    const old = oldBlockOf.get(messages[index]!.id);
    const open = cuts.at(-1);
    if (old && !taken.has(old)) {
      taken.add(old);
      // New messages right before an old block join it: one may be the synced copy of its first message.
      if (open && !open.old) open.old = old;
      else cuts.push({ start: index, old });
    } else if (!open || (!(old && old === open.old) && index - open.start >= BLOCK_SIZE)) {
      cuts.push({ start: index });
    }
  }

  const oldKeys = new Set(previous.map(({ key }) => key));
  return kept.concat(
    cuts.map(({ start, old }, place) => {
      const end = cuts[place + 1]?.start ?? messages.length;
      if (old?.start === start && old.messages.length === end - start && isUnchanged(old, messages)) return old;
      let key = old?.key ?? messages[start]!.id;
      while (!old && oldKeys.has(key)) key += '+';
      return { key, start, messages: messages.slice(start, end), before: messages[start - 1] };
    }),
  );
}

function isUnchanged({ start, before, messages: own }: MessageBlock, messages: readonly Message[]): boolean {
  return messages[start - 1] === before && own.every((message, place) => messages[start + place] === message);
}
