/*
 * Checks how many saved rows `createRowPlaces` keeps, and in which order.
 */
import { customDataRowShape } from '@velmora/core/custom-data/row/custom-data-row';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createUnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createRowPlaces } from './row-places';

test('a calendar that is open for days only keeps the rows that were saved last', () => {
  const places = createRowPlaces(
    createUnsavedRows(),
    () => undefined,
    () => undefined,
  );
  // After the ids 0 to 998, 899 to 998 are kept. Saving 950 again moves it to the end and pushes
  // out no other row.
  for (let save = 0; save < 1000; save++)
    places.saved(v.parse(customDataRowShape, { id: `${save === 999 ? 950 : save}`, custom_table_id: 't' }));
  const ids = [...places.store.getState().saved.keys()];
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([100, '899', '950']);
});
