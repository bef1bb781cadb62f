/** Neighbouring items that a long list draws, or leaves undrawn, together. */
export interface ListBlock<Item> {
  id: string;
  /** The place of its first item in the whole list. */
  start: number;
  items: readonly Item[];
  /** How the first item is drawn may depend on the one before it, as a message's date and sender lines do. */
  before: Item | undefined;
}

/**
 * Cuts a list into blocks of about `size` items. An item stays in the block that it had in the `previous` cut, so
 * that it keeps its element when others come or go, and a block in which nothing changed keeps its object.
 */
export function listBlocksOf<Item extends { id: string; realId?: string | null }>(
  items: readonly Item[],
  size: number,
  previous: readonly ListBlock<Item>[],
): ListBlock<Item>[] {
  // Most changes are at the end. The last block is always cut again, since it may have room left.
  const firstChanged = previous.findIndex(
    (block, place) => place === previous.length - 1 || !isUnchanged(block, items),
  );
  const kept = previous.slice(0, firstChanged);
  const oldBlockOf = new Map<string, ListBlock<Item>>();
  for (const block of previous.slice(kept.length)) {
    for (const item of block.items) oldBlockOf.set(item.realId ?? item.id, block);
  }

  const cuts: { start: number; old?: ListBlock<Item> }[] = [];
  const taken = new Set<ListBlock<Item>>();
  for (let index = previous[kept.length]?.start ?? 0; index < items.length; index++) {
    const { id, realId } = items[index]!;
    const old = oldBlockOf.get(realId ?? id);
    const open = cuts.at(-1);
    if (old && !taken.has(old)) {
      taken.add(old);
      // New items right before an old block join it: one may be the synced copy of its first message.
      if (open && !open.old) open.old = old;
      else cuts.push({ start: index, old });
    } else if (!open || (!(old && old === open.old) && index - open.start >= size)) {
      cuts.push({ start: index });
    }
  }

  const oldIds = new Set(previous.map(({ id }) => id));
  return kept.concat(
    cuts.map(({ start, old }, place) => {
      const end = cuts[place + 1]?.start ?? items.length;
      if (old?.start === start && old.items.length === end - start && isUnchanged(old, items)) return old;
      let id = old?.id ?? items[start]!.id;
      while (!old && oldIds.has(id)) id += '+';
      return { id, start, items: items.slice(start, end), before: items[start - 1] };
    }),
  );
}

function isUnchanged<Item>({ start, before, items: own }: ListBlock<Item>, items: readonly Item[]): boolean {
  return items[start - 1] === before && own.every((item, place) => items[start + place] === item);
}
