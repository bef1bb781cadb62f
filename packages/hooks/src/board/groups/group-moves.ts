import {
  firstAmongItsPin,
  indexAfterRefusedRemoval,
  type CardOrder,
} from '@velmora/core/board/cards/card-order';
import {
  acceptsDrop,
  GROUP_MOVE_WORDS,
  groupMoveValues,
  mayMoveCard,
} from '@velmora/core/board/groups/group-move';
import type { CustomDataRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { errorMessage } from '@velmora/core/http/failure-lines';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { GroupEntry, RowGroups } from '../../custom-data/rows-list/row-groups';
import type { CardChanges } from '../cards/card-changes';
import { cardIn } from '../cards/card-edits';
import type { CardsSource } from '../cards/cards-source';

export interface GroupMovesParts {
  groups: RowGroups;
  cards: Pick<CardsSource, 'applySave'>;
  changes: CardChanges;
  /** The order of the cards on the screen. */
  order(): CardOrder | null;
  groupField(): CustomTableField | null;
  /** The shown view, if there is exactly one. */
  view(): BoardView | null;
  /** Cards in 封存 and 垃圾桶 cannot be moved. */
  mayMove(): boolean;
  save(rowId: string, values: FieldValues): Promise<CustomDataRow>;
  warn(line: string): void;
}

/**
 * Moves cards from one column to another. A drag only contains the id of the row and the token of its column.
 * Everything else is read when it is needed.
 */
export interface GroupMoves {
  movable(rowId: string): boolean;
  accepts(rowId: string, toToken: string): boolean;
  move(rowId: string, toToken: string): Promise<void>;
}

/** The last known place of a card on the site, while its moves are being saved. */
interface SitePlace {
  fieldId: number;
  token: string;
  value: unknown;
  /**
   * The cards of the group before the first move, so that a card whose move is refused returns to its old position.
   * Empty once one of the moves was saved, because a later refusal then returns the card to another group.
   */
  rows: readonly CustomDataRow[];
  runningMoves: number;
}

type PlaceIn = (rows: readonly CustomDataRow[], card: CustomDataRow) => number;

export function createGroupMoves(parts: GroupMovesParts): GroupMoves {
  const { groups, cards, changes, order, groupField, view, mayMove, save, warn } = parts;
  /** By row id. */
  const sitePlaces = new Map<string, SitePlace>();

  const cardNow = (rowId: string) => {
    for (const group of groups.store.getState().groups) {
      const row = cardIn(group.batches, rowId);
      if (row) return { row, group };
    }
    return null;
  };

  const movable = (rowId: string) => {
    const [field, card] = [groupField(), cardNow(rowId)];
    return mayMove() && !!field && !!card && mayMoveCard(card.row, field, card.group.key);
  };

  const accepts = (rowId: string, toToken: string) => {
    const [field, card, to] = [groupField(), cardNow(rowId), groups.groupOf(toToken)];
    if (!field || !card || !to || !movable(rowId)) return false;
    return acceptsDrop(card.row, field, card.group.key, to.key, view());
  };

  /** Moves only this card, whatever else has changed in the two groups. */
  const show = (rowId: string, to: GroupEntry, values: FieldValues, placeIn: PlaceIn) => {
    const card = cardNow(rowId);
    if (!card || card.group.token === to.token) return;
    const moved = { ...card.row, field_values: { ...card.row.field_values, ...values } };
    card.group.batches.remove(rowId);
    const { rows } = to.batches.store.getState();
    to.batches.setRows(rows.toSpliced(placeIn(rows, moved), 0, moved));
    countBy(card.group, -1);
    countBy(to, 1);
    groups.recount();
  };

  const moveBack = (rowId: string, { fieldId, token, value, rows: before }: SitePlace) => {
    const home = groupField()?.id === fieldId && groups.groupOf(token);
    if (!home) return;
    show(rowId, home, { [fieldId]: value }, (rows, card) =>
      indexAfterRefusedRemoval(rows, before, card, order()),
    );
  };

  return {
    movable,
    accepts,

    async move(rowId, toToken) {
      if (!accepts(rowId, toToken)) return;
      const field = groupField()!;
      const { row, group: from } = cardNow(rowId)!;
      const to = groups.groupOf(toToken)!;
      const values = groupMoveValues(field, toToken, to);
      const place = sitePlaces.get(rowId) ?? {
        fieldId: field.id,
        token: from.token,
        value: row.field_values[field.id] ?? null,
        rows: from.batches.store.getState().rows,
        runningMoves: 0,
      };
      sitePlaces.set(rowId, place);
      place.runningMoves++;

      // The save is sent before the card is moved on the screen. Otherwise a running read of either group would move it
      // back.
      const isAlreadyShown = { isAlreadyShown: true };
      const sent = changes.send(() =>
        from.batches.change(
          () => to.batches.change(() => save(rowId, values), isAlreadyShown),
          isAlreadyShown,
        ),
      );
      show(rowId, to, values, firstAmongItsPin);

      let saved: CustomDataRow | null = null;
      try {
        saved = await sent;
        Object.assign(place, { token: toToken, value: values[field.id], rows: [] });
      } catch (error) {
        warn(refusalLineOf(error));
      }
      place.runningMoves--;
      if (place.runningMoves > 0) return;
      sitePlaces.delete(rowId);
      if (saved) cards.applySave(saved);
      else moveBack(rowId, place);
      await changes.whenSettled();
      if (groupField()?.id === field.id) await groups.rereadGroups([from.token, toToken]);
    },
  };
}

function countBy({ batches: { store } }: GroupEntry, difference: number): void {
  const { rowCount } = store.getState();
  if (rowCount !== null) store.setState({ rowCount: rowCount + difference });
}

const refusalLineOf = (error: unknown): string =>
  errorMessage(error, GROUP_MOVE_WORDS.failed, GROUP_MOVE_WORDS.unsure);
