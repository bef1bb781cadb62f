/*
 * Checks what is lost between rows and pairs: blank keys, spaces around keys and earlier
 * duplicates.
 */
import { expect, test } from 'vitest';
import { keyValuePairsOf, keyValueRowsOf } from './key-value-rows';

test('rows are converted to key-value pairs and back', () => {
  const pairs = keyValuePairsOf([
    { key: ' X-Team ', value: 'a' },
    { key: '  ', value: 'half typed' },
    { key: '__proto__', value: 'kept' },
    { key: 'X-Team', value: ' b ' },
  ]);
  // The later X-Team replaces the value but keeps the first place in the map.
  expect(keyValueRowsOf(pairs)).toEqual([
    { key: 'X-Team', value: ' b ' },
    { key: '__proto__', value: 'kept' },
  ]);
  expect(keyValuePairsOf([{ key: '', value: 'x' }])).toBeNull();
  expect(keyValueRowsOf(null)).toEqual([]);
});
