import { createBoardStores } from '@velmora/hooks/board/board-stores';
import { drawnGroupsReader } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import { groupsWith, rowsWith } from '@velmora/hooks/custom-data/unsaved-rows/shown-rows';
import { startBoard } from '@velmora/hooks/board/page/board-live';
import { onTestFinished } from 'vitest';
import type { NewTable } from '../../../../practice-site/src/features/custom-data/custom-data-service';
// Imported for its types only: the feature declares its service.
import type {} from '../../../../practice-site/src/features/custom-data/feature';
import { openSite } from '../site/open-site';
import { testedViewPage } from './tested-view-page';

const FIELDS = {
  備註: { type: 'string' },
  狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } },
} as const;

/** For a test in Node: opens the 看板 on a new table with one view. */
export async function openBoard(table: Omit<NewTable, 'name' | 'views'> = {}) {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const { viewIds, ...made } = site.services.customData.makeTable({
    name: '訂單',
    fields: FIELDS,
    views: ['board'],
    ...table,
  });
  const viewId = viewIds.board!;

  const { parts, ...recorded } = testedViewPage(http, 'board');
  const stores = createBoardStores(parts);
  onTestFinished(startBoard(stores));
  await stores.lists.ensureLoaded();
  stores.pick.getState().setViewFilter(viewId);
  const { cards, groups, sort, groupField } = stores;
  await untilRead();

  function untilRead(): Promise<void> {
    return new Promise((resolve) => {
      const isRead = () => !cards.store.getState().loadingFirst;
      if (isRead()) return resolve();
      const stop = cards.store.subscribe(() => {
        if (!isRead()) return;
        stop();
        resolve();
      });
    });
  }

  const patches = () => stores.unsaved.store.getState().patches;
  /** The cards as they are on the screen. */
  const list = () => {
    const state = cards.store.getState();
    return { ...state, rows: rowsWith(state.rows, patches()) };
  };
  const readGroups = drawnGroupsReader();
  const shownGroups = () =>
    groupsWith(readGroups(groups.store.getState().groups), patches(), groupField()?.id);
  return {
    ...made,
    viewId,
    view: () => stores.pick.getState().shownViews()[0]!,
    site,
    http,
    stores,
    ...recorded,
    list,
    shownGroups,
    titles: () => list().rows.map(({ title }) => title ?? ''),
    cardTitled: (title: string) => list().rows.find((row) => row.title === title)!,
    /** Groups the cards by a field, and waits for the columns. */
    async groupBy(name: string) {
      sort.setGrouping({ ...sort.grouping(), field: String(made.fieldIds[name]) });
      await untilRead();
    },
    /** The number of cards and their titles in each column, by the name of the column's choice. */
    columns: () =>
      Object.fromEntries(
        shownGroups().map(({ key, rows, count }) => {
          const name = groupField()?.options?.find(({ id }) => id === key)?.name ?? key ?? '未填';
          return [name, `${count}: ${rows.map(({ title }) => title).join(' ')}`];
        }),
      ),
    tokenOf(name: string) {
      const option = groupField()?.options?.find((each) => each.name === name);
      return groups.store.getState().groups.find(({ key }) => key === (option?.id ?? null))!.token;
    },
  };
}
