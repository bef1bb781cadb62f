/*
 * Checks the sort setting store and the sort actions together, with a Map as the device's memory
 * and a counter in place of the reload. Each `openPage` is one opening of the page, and handing
 * the Map's entries to another call plays a later visit. Actions apply to the view that was
 * selected last, so most steps begin with `select`.
 */
import { NO_GROUPING } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortLine } from '@velmora/core/custom-table/row-order/sort-line';
import { expect, test } from 'vitest';
import { createSortActions } from './sort-actions';
import { createSortSettingStore, type SortSettingParts } from './sort-setting-store';

const OFFERS = ['title', '1', '2'].map((key) => ({ key }));

function openPage(kept: Record<string, string> = {}, legacy?: SortSettingParts['legacy']) {
  const memory = new Map(Object.entries(kept));
  const sortSetting = createSortSettingStore({
    app: 'dataset',
    memory: {
      read: (key) => memory.get(key) ?? null,
      write(key, text) {
        // The storage key ends with the key of the view, so selecting the view 'full' is enough to
        // make its writes fail.
        if (key.endsWith('full')) throw new DOMException('full');
        memory.set(key, text);
      },
    },
    ...(legacy && { legacy }),
  });
  let reads = 0;
  const actions = createSortActions({
    sortSetting,
    offers: () => OFFERS,
    groupOffers: () => OFFERS.slice(1),
    reload: () => reads++,
  });
  // Leaves out lines without a direction, so the expectations list only what really sorts the
  // rows.
  const sorted = () =>
    actions.lines().flatMap(({ key, direction }) => (direction ? `${key} ${direction}` : []));
  return { memory, sortSetting, actions, sorted, reads: () => reads };
}

test('each view has its own order, and choosing the same one again reads nothing', () => {
  const { memory, sortSetting, actions, sorted, reads } = openPage();
  actions.press('title');
  // No view is selected yet, so `keep` returns before it stores anything.
  expect(memory.size).toBe(0);

  sortSetting.select('v');
  actions.press('1');
  actions.setDirection('title', 'desc');
  actions.move(0, 0);
  actions.setDirection('2', null);
  actions.press('gone');
  // The 3 reads come from the press before a view was selected, the press of '1' and the new
  // direction of 'title'. The last three actions leave the order as it was.
  expect([sorted(), reads()]).toEqual([['title desc', '1 asc'], 3]);

  sortSetting.select('full');
  expect(sorted()).toEqual([]);
  actions.press('2');
  sortSetting.select('v');
  sortSetting.select('full');
  // `keep` puts the setting in the store before it writes, so the order survives both the failed
  // write and the change of view.
  expect(sorted()).toEqual(['2 asc']);

  // A page that is opened later uses the settings that are stored on the device.
  const next = openPage(Object.fromEntries(memory));
  next.sortSetting.select('v');
  next.actions.keepGrouping({ ...NO_GROUPING, field: '1' });
  expect([next.sorted(), next.actions.grouping().field, next.reads()]).toEqual([
    ['title desc', '1 asc'],
    '1',
    0,
  ]);
  // Replaces only the lines, so the grouping by '1' stays.
  next.actions.clear();
  expect([next.sorted(), next.actions.grouping().field, next.reads()]).toEqual([[], '1', 1]);
});

// The first three give no record at all. The last one does, but its 3 is not a list of lines and
// is dropped when the lines are compared with the offers.
test.each(['[]', 'null', '{', '{"lines":3}'])('a stored %s is ignored', (text) => {
  const { sortSetting, sorted, actions } = openPage({ 'dataset:sortSetting:v': text });
  sortSetting.select('v');
  expect([sorted(), actions.grouping()]).toEqual([[], NO_GROUPING]);
});

test('a view without a stored order starts with that of older versions, once that can be read', () => {
  let columnsAreRead = false;
  const older: SortLine[] = [{ key: 'title', direction: 'desc' }];
  const { sortSetting, sorted } = openPage({}, () => (columnsAreRead ? older : undefined));
  sortSetting.select('v');
  expect(sorted()).toEqual([]);
  // The `undefined` from before was not held as a setting, so the next `held` asks for the older
  // order again.
  columnsAreRead = true;
  expect(sorted()).toEqual(['title desc']);
});
