import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import type { SortDirection, SortLine } from '../../custom-table/row-order/sort-line';

// The site sorts the cards of a board. These rules find the same position for a single card that was read, pinned or
// made on this device.

export type CardTimes = Pick<CustomDataRow, 'id' | 'pinned_at' | 'created_at' | 'updated_at'>;

export interface TimeSortLine {
  key: 'pinned_at' | 'created_at' | 'updated_at';
  direction: SortDirection;
}

/** Whether the first card stands before the second. */
export type CardOrder = (card: CardTimes, other: CardTimes) => boolean;

/** The order of a newly opened board, newest first. The copies on the device are stored in this order too. */
export const DEFAULT_CARD_SORT_KEY = 'updated_at';

function comesBefore(card: CardTimes, other: CardTimes, timeLines: readonly TimeSortLine[]): boolean {
  if (!card.pinned_at !== !other.pinned_at) return !!card.pinned_at;
  for (const { key, direction } of [...timeLines, NEWEST_CHANGE_FIRST]) {
    const [one, two] = [card[key] ?? '', other[key] ?? ''];
    if (one !== two) return one > two === (direction === 'desc');
  }
  return card.id > other.id;
}

const NEWEST_CHANGE_FIRST: TimeSortLine = { key: DEFAULT_CARD_SORT_KEY, direction: 'desc' };

/**
 * How cards are ordered under these sort lines. Null if the order depends on text or field values, which only the site
 * compares.
 */
export function cardOrderOf(lines: readonly SortLine[]): CardOrder | null {
  const sorting = lines.filter(({ direction }) => direction !== null);
  const timeLines = sorting.filter(isTimeSortLine);
  if (timeLines.length < sorting.length) return null;
  // Without sort lines, the card that was pinned last comes first.
  const decisive: TimeSortLine[] = sorting.length > 0 ? timeLines : [{ key: 'pinned_at', direction: 'desc' }];
  return (card, other) => comesBefore(card, other, decisive);
}

const isTimeSortLine = (line: SortLine): line is SortLine & TimeSortLine =>
  line.key === 'created_at' || line.key === 'updated_at';

/** The index of the first pinned card if `card` is pinned, else of the first card that is not. */
export function firstAmongItsPin(
  rows: readonly Pick<CardTimes, 'pinned_at'>[],
  card: Pick<CardTimes, 'pinned_at'>,
): number {
  return card.pinned_at ? 0 : rows.findLastIndex(({ pinned_at }) => pinned_at) + 1;
}

/**
 * The index for a card. Null if it comes after all `others` while more cards are still to be read, because its position
 * is then unknown.
 */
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
