/** A group of neighbouring items in a long list. They are rendered, or skipped, together. */
export interface ListBlock<Item> {
  id: string;
  /** The index of its first item in the whole list. */
  start: number;
  items: readonly Item[];
  /**
   * The item before the first one. It may be needed to draw the first one, as for the date and sender lines of a
   * message.
   */
  before: Item | undefined;
}

/**
 * Divides a list into blocks of about `size` items. An item stays in the block that it had in `previous`, so that its
 * element is kept when other items come or go. A block in which nothing changed stays the same object.
 */
export function listBlocksOf<Item extends { id: string; realId?: string | null }>(
  items: readonly Item[],
  size: number,
  previous: readonly ListBlock<Item>[],
): ListBlock<Item>[] {
  // Most changes are at the end, so the blocks before the first change are kept. The last block is always built again,
  // because it may have room for more items.
  const firstChanged = previous.findIndex(
    (block, place) => place === previous.length - 1 || !isUnchanged(block, items),
  );
  const kept = previous.slice(0, firstChanged);
  const oldBlockOf = new Map<string, ListBlock<Item>>();
  for (const block of previous.slice(kept.length)) {
    for (const item of block.items) oldBlockOf.set(item.realId ?? item.id, block);
  }

  const cuts: { start: number; old?: ListBlock<Item> }[] = [];
  const placed = new Set<ListBlock<Item>>();
  for (let index = previous[kept.length]?.start ?? 0; index < items.length; index++) {
    const { id, realId } = items[index]!;
    const old = oldBlockOf.get(realId ?? id);
    const open = cuts.at(-1);
    if (old && !placed.has(old)) {
      placed.add(old);
      // New items right before an existing block are added to it, because one may be the synced copy of its first
      // message.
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
