/*
 * Checks when a request for a new row is carried out, delayed, refused or dropped. The tests
 * change the plain `page` object that the request reads through its functions, answer the reads of
 * the lists by hand, and look in `done` for the order of what happened.
 */
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, test } from 'vitest';
import { createNewRowRequest } from './new-row-request';

function openPage() {
  const lists = handCalls<[], void>();
  const page = {
    settling: false,
    boxOpen: false,
    rowState: 'rows' as RowState,
    readOnlyReason: null as string | null,
    refusal: null as string | null,
    done: [] as string[],
  };
  const request = createNewRowRequest({
    ensureLoaded: lists,
    settling: () => page.settling,
    boxOpen: () => page.boxOpen,
    rowState: () => page.rowState,
    backToRows: () => void page.done.push('一般'),
    readOnlyReason: () => page.readOnlyReason,
    refusal: () => page.refusal,
    warn: (line) => void page.done.push(line),
    start: () => void page.done.push('new row'),
  });
  return { page, lists, ...request.getState() };
}

test('a new row waits for the tables and views, the address and an open dialog', async () => {
  const { page, lists, ask, settle } = openPage();
  Object.assign(page, { settling: true, boxOpen: true, rowState: 'archive' });
  ask();
  // Has no effect yet, because the lists have not been read. After the read, `settling` and then
  // the open dialog still hold the request back.
  settle();
  await lists.at(0).answer();
  page.settling = false;
  settle();
  expect(page.done).toEqual([]);
  page.boxOpen = false;
  settle();
  // The first call has used up the request, so this one must not create a second row.
  settle();
  expect(page.done).toEqual(['一般', 'new row']);

  page.rowState = 'rows';
  page.refusal = '沒有資料集';
  ask();
  await lists.at(1).answer();
  // Offline, the tables do not tell where the person may create a row.
  page.readOnlyReason = '目前離線';
  ask();
  await lists.at(2).answer();
  expect(page.done.slice(2)).toEqual(['沒有資料集', '目前離線']);
});

test('only the newest request counts, and it is dropped if the tables and views cannot be read', async () => {
  const { page, lists, ask, settle } = openPage();
  ask();
  ask();
  // This read belongs to the overtaken request, so its answer does not count as loading the lists
  // for the newer one.
  await lists.at(0).answer();
  settle();
  expect(page.done).toEqual([]);
  await lists.at(1).answer();
  expect(page.done).toEqual(['new row']);

  ask();
  await lists.at(2).fail();
  settle();
  expect(page.done).toHaveLength(1);
});
