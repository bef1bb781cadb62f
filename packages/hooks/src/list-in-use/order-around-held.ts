/** What must not move when a list takes a new order. */
export interface HeldPlaces {
  isHeld(id: string): boolean;
  /**
   * The first item in view, if the list is scrolled. The browser keeps it in place when items are added or removed above
   * it.
   */
  firstInView: string | undefined;
}

export const NOTHING_HELD: HeldPlaces = { isHeld: () => false, firstInView: undefined };

/**
 * Lays the newest order of a list over the one on the screen: held items stay where they are, also those that the newest
 * list no longer contains, and all others take their newest order around them.
 */
export function orderAroundHeld<Item extends { id: string }>(
  shown: readonly Item[],
  newest: readonly Item[],
  { isHeld, firstInView }: HeldPlaces,
): Item[] {
  const held = shown.flatMap((item, place) => (isHeld(item.id) ? [{ item, place }] : []));
  if (held.length === 0) return [...newest];

  const newestById = new Map(newest.map((item) => [item.id, item]));
  const heldIds = new Set(held.map(({ item }) => item.id));
  const placeIn = (list: readonly Item[]) => list.findIndex(({ id }) => id === firstInView);
  const isViewKept = firstInView !== undefined && !heldIds.has(firstInView) && newestById.has(firstInView);
  const addedAbove = isViewKept ? placeIn(newest) - placeIn(shown) : 0;

  const others = newest.filter(({ id }) => !heldIds.has(id));
  const ordered: Item[] = [];
  let next = 0;
  for (const { item, place } of held) {
    while (ordered.length < place + addedAbove && next < others.length) ordered.push(others[next++]!);
    ordered.push(newestById.get(item.id) ?? item);
  }
  return [...ordered, ...others.slice(next)];
}
