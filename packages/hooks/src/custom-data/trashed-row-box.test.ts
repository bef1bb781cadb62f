/*
 * Drives the store of the dialog with requests that are settled by hand, so that its state can be
 * checked while the restore request is still unanswered.
 */
import { customDataRowShape } from '@velmora/core/custom-data/row/custom-data-row';
import { handCalls } from '@velmora/test-kit/hand-calls';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createTrashedRowBoxStore } from './trashed-row-box';

test('an action closes the dialog before the site responds, and a closed dialog sends nothing', async () => {
  const [restore, forceDelete] = [handCalls<[string], void>(), handCalls<[string], void>()];
  const store = createTrashedRowBoxStore({
    steps: { restore, forceDelete },
    run: (rowId, step) => step(rowId).catch(() => {}),
  });
  const { open, close, ...steps } = store.getState();
  const row = v.parse(customDataRowShape, { id: 'r', custom_table_id: 't' });

  open(row);
  steps.restore();
  expect(store.getState().trashedRow).toBeNull();
  expect(restore.calls.map(({ args }) => args)).toEqual([['r']]);
  // The failure is caught in `run` above, and the store does not reopen the dialog.
  await restore.at(0).fail();

  // The restore has already cleared the row, so this call returns before it reaches `run`.
  steps.forceDelete();
  open(row);
  close();
  steps.forceDelete();
  expect(forceDelete.calls).toEqual([]);
});
