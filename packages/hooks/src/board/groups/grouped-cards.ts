/*
 * Serves the cards of a grouped board. The rows stay in the groups' store, and the shared card
 * edits receive functions that find the batches holding a card, count again and read the groups
 * again. A created or saved card is first put in place locally, and the groups are then read again
 * where its place may be wrong.
 */
import { mayMoveBy } from '@velmora/core/board/groups/group-move';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupTokenOfRow } from '@velmora/core/custom-table/row-grouping/row-group';
import type { SortLine } from '@velmora/core/custom-table/row-order/sort-line';
import { createListOfGroups } from '../../custom-data/rows-list/list-of-groups';
import type { RowGroups } from '../../custom-data/rows-list/row-groups';
import { cardIn, createCardEdits, type CardEditsParts } from '../cards/card-edits';
import type { CardsSource } from '../cards/cards-source';

export interface GroupedCardsParts extends CardEditsParts {
  groups: RowGroups;
  /** Null if the table no longer has the field. */
  groupField(): CustomTableField | null;
  lines(): readonly SortLine[];
}

/** The cards in Row Groups. Each column reads its own further cards. */
export function createGroupedCards({ groups, groupField, lines, ...parts }: GroupedCardsParts): CardsSource {
  const groupWith = (rowId: string) =>
    groups.store.getState().groups.find(({ batches }) => cardIn(batches, rowId)) ?? null;

  // `listsRead` is kept out of the returned source, because it is called here, after an answered
  // read and when the cards are forgotten.
  const { listsRead, ...edits } = createCardEdits(parts, {
    listWith: (rowId) => groupWith(rowId)?.batches ?? null,
    onCounted: groups.recount,
    onPinnedElsewhere: () => void groups.reread(),
  });

  return {
    ...edits,
    list: createListOfGroups(groups),
    async read(options) {
      const outcome = await groups.load(options);
      if (outcome.kind === 'answered') listsRead();
      return outcome;
    },
    async readNext() {},
    async retry() {
      await groups.load();
    },

    addCreated(created) {
      // Without the field or a loaded group for its value, the card is added nowhere, and the
      // reread has to bring it.
      const field = groupField();
      const group = field && groups.groupOf(groupTokenOfRow(created, field));
      group?.batches.addCreated(created);
      groups.recount();
      void groups.reread();
    },

    applySave(saved) {
      const held = groupWith(saved.id);
      // The old row must be taken before `edits.applySave`, since the comparison below needs its
      // values from before the save.
      const before = (held && cardIn(held.batches, saved.id)) ?? null;
      edits.applySave(saved);
      const field = groupField();
      if (!field) return void groups.reread();
      // A card that was dragged changes its group at once, even while the others keep their places.
      const { movedTo } = parts.unsaved.store.getState().patches.get(saved.id) ?? {};
      if (movedTo?.fieldId === field.id) groups.moveRow(saved.id, groupTokenOfRow(saved, field));
      if (mayMoveBy(before, saved, field, lines())) void groups.reread();
    },

    forget() {
      listsRead();
      groups.forget();
    },
  };
}
