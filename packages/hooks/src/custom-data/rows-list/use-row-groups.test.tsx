/*
 * Checks that a mounted component follows both the list of groups and the rows inside them. The
 * groups start empty, are loaded twice with a growing answer, and then each group gets a row
 * directly in its own batches, without another load.
 */
import { customDataRowShape } from '@velmora/core/custom-data/row/custom-data-row';
import { groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useRowGroups } from './drawn-groups';
import { createListInUse } from '../../list-in-use/list-in-use';
import { createUnsavedRows } from '../unsaved-rows/unsaved-rows';
import { createRowGroups } from './row-groups';

const row = (id: string) => v.parse(customDataRowShape, { id, custom_table_id: 't' });

test('a component is updated when the groups or their rows change', async () => {
  // The answer is built from this array at the time of each call, so pushing 'b' makes the second
  // load return two groups.
  const keys = ['a'];
  const groups = createRowGroups({
    readGroups: () =>
      Promise.resolve({ groups: keys.map((key) => ({ key, count: 1, rows: [row(key)] })), rowCount: 1 }),
    // Fails if a further batch is requested, because these steps need only the groups themselves.
    readBatch: () => Promise.reject(new Error('not asked for')),
    groupField: () => null,
    unsaved: createUnsavedRows(),
    inUse: createListInUse(),
  });
  const { result } = await renderHook(() => useRowGroups(groups));
  const drawn = () => result.current.map(({ rows }) => rows.map(({ id }) => id).join(' '));
  expect(drawn()).toEqual([]);

  await groups.load();
  await expect.poll(drawn).toEqual(['a']);
  keys.push('b');
  await groups.load({ quiet: true });
  await expect.poll(drawn).toEqual(['a', 'b']);

  // Both the old and the new group are followed.
  for (const key of keys) groups.groupOf(groupTokenOf(key))!.batches.addCreated(row(`new-${key}`));
  await expect.poll(drawn).toEqual(['new-a a', 'new-b b']);
});
