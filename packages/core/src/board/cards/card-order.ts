import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import type { SortDirection, SortLine } from '../../custom-table/row-order/sort-line';

// The site orders the cards of a board. These rules find the same place for one card that was read, pinned or made
// on this device.

export type CardTimes = Pick<CustomDataRow, 'id' | 'pinned_at' | 'created_at' | 'updated_at'>;

export interface TimeLine {
  key: 'pinned_at' | 'created_at' | 'updated_at';
  direction: SortDirection;
}

/** Whether the first card stands before the second. */
export type CardOrder = (card: CardTimes, other: CardTimes) => boolean;

/** Every board opens on this order, newest first, and so do the copies that the device keeps. */
export const DEFAULT_CARD_SORT_KEY = 'updated_at';

export function comesBefore(card: CardTimes, other: CardTimes, timeLines: readonly TimeLine[]): boolean {
  if (!card.pinned_at !== !other.pinned_at) return !!card.pinned_at;
  for (const { key, direction } of [...timeLines, NEWEST_CHANGE_FIRST]) {
    const [one, two] = [card[key] ?? '', other[key] ?? ''];
    if (one !== two) return one > two === (direction === 'desc');
  }
  return card.id > other.id;
}

const NEWEST_CHANGE_FIRST: TimeLine = { key: DEFAULT_CARD_SORT_KEY, direction: 'desc' };

/** The order of the cards under these Sort Lines. Null when it depends on words or values, which only the site compares. */
export function cardOrderOf(lines: readonly SortLine[]): CardOrder | null {
  const sorting = lines.filter(({ direction }) => direction !== null);
  const timeLines = sorting.filter(isTimeLine);
  if (timeLines.length < sorting.length) return null;
  // Without Sort Lines, the card that was pinned last comes first.
  const decisive: TimeLine[] = sorting.length > 0 ? timeLines : [{ key: 'pinned_at', direction: 'desc' }];
  return (card, other) => comesBefore(card, other, decisive);
}

const isTimeLine = (line: SortLine): line is SortLine & TimeLine =>
  line.key === 'created_at' || line.key === 'updated_at';

/** The place at the head of the pinned cards, or of the others. */
export function firstAmongItsPin(
  rows: readonly Pick<CardTimes, 'pinned_at'>[],
  card: Pick<CardTimes, 'pinned_at'>,
): number {
  return card.pinned_at ? 0 : rows.findLastIndex(({ pinned_at }) => pinned_at) + 1;
}

/** Null when the card comes after all `others` and more cards are still to be read: its place is not known yet. */
export function cardPlaceAmong(
  others: readonly CardTimes[],
  card: CardTimes,
  order: CardOrder,
  ended: boolean,
): number | null {
  const place = others.findIndex((other) => order(card, other));
  if (place >= 0) return place;
  return ended ? others.length : null;
}

/** Where a card goes back to when the site refused to take it out of its list. `before` is the list with the card. */
export function placeTakenBack(
  rows: readonly CardTimes[],
  before: readonly CardTimes[],
  card: CardTimes,
  order: CardOrder | null,
): number {
  if (order) return cardPlaceAmong(rows, card, order, true)!;
  // Only the site knows the order, so the card goes next to a neighbour that it had in `before`.
  const places = new Map(rows.map(({ id }, place) => [id, place]));
  const at = before.findIndex(({ id }) => id === card.id);
  const next = before.slice(at + 1).find(({ id }) => places.has(id));
  if (next) return places.get(next.id)!;
  const last = before.slice(0, Math.max(at, 0)).findLast(({ id }) => places.has(id));
  return last ? places.get(last.id)! + 1 : 0;
}
