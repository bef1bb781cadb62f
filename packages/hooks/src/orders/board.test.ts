import { testedViewPage } from '@velmora/test-kit/custom-data/tested-view-page';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the type of the `customData` example data.
import type {} from '../../../../practice-site/src/features/custom-data/feature';
import { createBoardStores } from '../board/board-stores';
import { startBoard } from '../board/page/board-live';
import { drawnGroupsReader } from '../custom-data/rows-list/drawn-groups';
import { groupsWith } from '../custom-data/unsaved-rows/shown-rows';

const STATES = { type: 'select', choices: { 未付: 'orange', 已付: 'green', 退款: 'red' } } as const;

// A card is dragged several times, and a colleague moves it too.
test('a card stays in the column into which it was dragged last, and as it was pinned last', async () => {
  const found = await findBrokenOrder({
    upTo: 3,
    random: 150,
    fates: ['answer', 'lose', 'refuse'],
    async open({ site, http, timers, rest }) {
      const { customData } = site.services;
      const { rowIds, fieldIds, viewIds } = customData.makeTable({
        name: '訂單',
        fields: { 狀態: STATES },
        views: ['board'],
        rows: ['未付', '已付', '退款'].map((state) => ({ title: state, values: { 狀態: state } })),
      });
      const { parts, warnings } = testedViewPage(http, 'board');
      const stores = createBoardStores({ ...parts, timers });
      const leave = startBoard(stores);
      await stores.lists.ensureLoaded();
      stores.pick.getState().setViewFilter(viewIds.board!);
      const { groups, sort, groupMoves, groupField, unsaved, cards } = stores;
      sort.setGrouping({ ...sort.grouping(), field: String(fieldIds['狀態']) });
      await rest(1000);

      const rowId = rowIds[0]!;
      const readGroups = drawnGroupsReader();
      const nameOf = (key: unknown) => groupField()?.options?.find(({ id }) => id === key)?.name;
      const shown = () => {
        const patches = unsaved.store.getState().patches;
        const drawn = groupsWith(readGroups(groups.store.getState().groups), patches, groupField()?.id);
        return drawn.flatMap(({ key, rows }) =>
          rows
            .filter(({ id }) => id === rowId)
            .map((row) => ({ state: nameOf(key), isPinned: row.pinned_at !== null, row })),
        );
      };
      const stored = () => {
        const { values, pinnedAt } = site.tables.customRows.get(rowId)!;
        return { state: nameOf([values[fieldIds['狀態']!]].flat()[0]), isPinned: Boolean(pinnedAt) };
      };
      const last = { state: '未付', isPinned: false };
      let hasColleague = false;
      const drag = (to: string) => () => {
        const group = groups.store.getState().groups.find(({ key }) => nameOf(key) === to);
        if (!group || !groupMoves.accepts(rowId, group.token)) return false;
        last.state = to;
        void groupMoves.move(rowId, group.token);
      };
      return {
        steps: {
          未付: drag('未付'),
          已付: drag('已付'),
          pin() {
            const [card] = shown();
            if (!card) return false;
            last.isPinned = !card.isPinned;
            void cards.actions.togglePin(card.row);
          },
          read: () => void cards.rereadLoaded(),
          colleague() {
            hasColleague = true;
            customData.edit(rowId, { values: { 狀態: '退款' } });
          },
        },
        async fault() {
          if (hasColleague) await Promise.all([cards.rereadLoaded(), rest(1000)]);
          const drawn = shown().map(({ state, isPinned }) => ({ state, isPinned }));
          const atSite = stored();
          leave();
          const wanted = { ...last, ...(hasColleague && { state: atSite.state }) };
          const isRight = [[wanted], [atSite]].every(
            (each) => JSON.stringify(each) === JSON.stringify(drawn),
          );
          return isRight || warnings.length > 0 ? null : { last, drawn, atSite };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
