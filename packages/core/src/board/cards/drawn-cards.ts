import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import { boardColorOf, type OptionColor } from '../../custom-table/option-colors/option-colors';
import type { CustomTable } from '../../custom-table/table/custom-table';
import type { BoardView } from '../../table-view/table-view';

/** A row as one Board View shows it. */
export interface BoardCard {
  /** Unique, and the same at every render. */
  key: string;
  row: CustomDataRow;
  view: BoardView;
}

export interface DrawnCard extends BoardCard {
  /** May be empty. */
  title: string;
  color: OptionColor | null;
}

/** A row has a card in each view of its table. */
export const cardsOf = (rows: readonly CustomDataRow[], views: readonly BoardView[]): BoardCard[] =>
  rows.flatMap((row) =>
    views
      .filter((view) => view.custom_table_id === row.custom_table_id)
      .map((view) => ({ key: `${row.id} ${view.id}`, row, view })),
  );

const cardTitleOf = ({ row, view }: Pick<BoardCard, 'row' | 'view'>): string =>
  row.board_titles?.[view.id] ?? '';

const drawnCardsOf = (
  rows: readonly CustomDataRow[],
  views: readonly BoardView[],
  tables: readonly CustomTable[],
): DrawnCard[] => cardsOf(rows, views).map((card) => drawnCardOf(card, tables));

const drawnCardOf = (card: BoardCard, tables: readonly CustomTable[]): DrawnCard => ({
  ...card,
  title: cardTitleOf(card),
  color: boardColorOf(
    card.view.board_color_field_id,
    tables.find(({ id }) => id === card.view.custom_table_id),
    card.row.field_values,
  ),
});

/**
 * Returns a function that makes the cards of a list. A card that did not change stays the same object, so that only
 * changed cards are drawn again.
 */
export function drawnCardsReader(): typeof drawnCardsOf {
  let list: DrawnCard[] = [];
  let last: { views: readonly BoardView[]; tables: readonly CustomTable[] } | null = null;
  let cardsOfRows = new Map<CustomDataRow, DrawnCard[]>();
  return (rows, views, tables) => {
    // Most lists differ from the previous one by a few rows.
    const known = last?.views === views && last.tables === tables ? cardsOfRows : null;
    const held = known ? null : new Map(list.map((card) => [card.key, card]));
    last = { views, tables };
    cardsOfRows = new Map(
      rows.map((row) => [
        row,
        known?.get(row) ??
          drawnCardsOf([row], views, tables).map((card) => {
            const before = held?.get(card.key);
            return before && isSameCard(before, card) ? before : card;
          }),
      ]),
    );
    const next = [...cardsOfRows.values()].flat();
    if (next.length !== list.length || next.some((card, place) => card !== list[place])) list = next;
    return list;
  };
}

const isSameCard = (one: DrawnCard, other: DrawnCard): boolean =>
  one.row === other.row && one.view === other.view && one.title === other.title && one.color === other.color;

/** A row that was read by itself may lack members that the cards of a board have. They are taken from `held`. */
export function withCardMembers(held: CustomDataRow | undefined, fresh: CustomDataRow): CustomDataRow {
  if (!held) return fresh;
  const titles = { ...held.board_titles, ...fresh.board_titles };
  const owner = fresh.owner ?? held.owner;
  const role = fresh.my_role ?? held.my_role;
  const isShared = fresh.is_shared ?? held.is_shared;
  return {
    ...fresh,
    ...(Object.keys(titles).length > 0 && { board_titles: titles }),
    ...(owner && { owner }),
    ...(role !== undefined && { my_role: role }),
    ...(isShared !== undefined && { is_shared: isShared }),
  };
}
