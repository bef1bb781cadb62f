/*
 * Tests the address keeper together with `useListTable`, without drawing a table. Two lists run in
 * one hook at one address, so each write has to leave the other list's keys alone. The tests call
 * the controls directly, then poll, because the address and the answers change only after later
 * renders. Answers with `times` are used up one by one, so the number of reads in a test has to
 * match what was prepared.
 */
import { expect, test } from 'vitest';

import { useListTable } from '@velmora/hooks/list-table/use-list-table';
import { openHook } from '@velmora/test-kit/apps/open-hook';

import { useListAddress } from './use-list-address';

const KEYS = '/settings/api/keys';
const APPS = '/settings/api/apps';

const table = {
  columns: [{ key: 'name', label: '名稱', sortable: true }],
  filters: [{ key: 'day', label: '日期', type: 'date_range' }],
  default_order: 'name',
};
/**
 * The method decides the path: `edit` has none and is left to the screen, while `delete` is a
 * request that the list sends after a question.
 */
const calls = [
  { key: 'edit', url: `${KEYS}/1`, method: null, values: [] },
  {
    key: 'delete',
    url: '/settings/api/key/1',
    method: 'DELETE',
    confirm: { question: '刪除？', button: '刪除' },
  },
];
const page = {
  outcome: 'page',
  table,
  data: [{ id: 1, name: '大門', _calls: calls }],
  meta: { total: 1, per_page: 20, current_page: 1, last_page: 1 },
  state: { sort: 'name' },
};

/**
 * `readsOfKeys` counts the reads of the first list that get the normal page, and the opening read
 * already takes one of them.
 */
async function openTwoLists(at: string, readsOfKeys: number) {
  const acts: string[] = [];
  const opened = await openHook(
    () => ({
      keys: useListTable(KEYS, useListAddress(KEYS), ({ key }) => acts.push(key)),
      apps: useListTable(APPS, useListAddress(APPS)),
    }),
    {
      at,
      async prepare(site) {
        await site.disturb({ path: KEYS, answer: { body: page }, times: readsOfKeys });
        await site.disturb({ path: APPS, answer: { body: page } });
      },
    },
  );
  // The controls are used only after the first page has arrived.
  await expect.poll(() => opened.result.current.keys.answer.page?.data).toHaveLength(1);
  // `keys` and `apps` are functions because `result.current` is replaced by each render; a stored
  // value would stay at an old answer.
  return { ...opened, acts, keys: () => opened.result.current.keys, apps: () => opened.result.current.apps };
}

test('two lists have their queries in one address, and a failed or refused read keeps the filters', async () => {
  const { site, keys, apps } = await openTwoLists('/settings/api?keys.search=門&other=1', 2);
  expect(keys().controls).toMatchObject({
    words: '門',
    values: { day: { from: '', to: '' } },
    canClear: true,
  });

  // The list is already in ascending order of `name`, so this asks for `-name`. Both writes happen
  // before the next render, and the second must not undo the first.
  keys().controls.sort('name');
  apps().controls.toPage(2);
  await expect
    .poll(() => decodeURI(location.search))
    .toBe('?other=1&keys.search=門&keys.sort=-name&apps.page=2');
  // The opening read and the sorted one make two, which uses up the prepared answers before the
  // failure below is set.
  await expect.poll(() => site.askedFor({ path: KEYS })).toHaveLength(2);

  await site.disturb({ path: KEYS, answer: { status: 500 }, times: 1 });
  keys().controls.toPage(2);
  await expect.poll(() => keys().answer.loadError).toBe('載入清單失敗，請再試一次。');
  // The plan of the last good answer is kept, so the filters can still be drawn.
  expect(keys().answer.plan?.filters).toHaveLength(1);

  await site.disturb({
    path: KEYS,
    answer: { body: { outcome: 'refusal', table, errors: { 'filter.day.to': ['太晚'] } } },
  });
  keys().retry();
  // The error key names the end of the range, `filter.day.to`, but the message is placed under the
  // filter `day`.
  await expect.poll(() => keys().controls.placed.byFilter).toEqual({ day: ['太晚'] });
  expect(keys().answer.page).toBeNull();
});

test('a screen action is passed to the screen; a server action asks first, asks again after a failure, and then reads the list again', async () => {
  const { site, keys, acts } = await openTwoLists('/settings/api', 1);
  const row = keys().answer.page!.data[0]!;

  for (const call of row._calls) keys().controls.press(call, row);
  await expect.poll(() => keys().act.asking?.key).toBe('delete');
  expect(acts).toEqual(['edit']);

  await site.disturb({
    path: calls[1]!.url,
    answer: { status: 409, body: { message: '還在使用' } },
    times: 1,
  });
  // The promise is not awaited yet, so that the cancel falls in the time when the request is being
  // sent. The question must survive it, or the failure would have no place to be shown.
  const sent = keys().act.confirm();
  keys().act.cancel();
  await sent;
  await expect
    .poll(() => keys().act)
    .toMatchObject({ asking: { key: 'delete' }, sending: false, failure: '還在使用' });

  await site.disturb({ path: calls[1]!.url, answer: { body: {} } });
  // Has to be set before the confirmation, since a successful action reads the list again at once.
  await site.disturb({ path: KEYS, answer: { body: { ...page, data: [] } } });
  await keys().act.confirm();
  await expect.poll(() => keys().answer.page?.data).toEqual([]);
  expect(keys().act.asking).toBeNull();
});
