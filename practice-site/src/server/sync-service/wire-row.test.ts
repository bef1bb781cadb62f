/*
 * Checks which values `wireRow` rewrites and which it passes on as they are.
 */
import { expect, test } from 'vitest';
import { wireRow } from './wire-row';

test('times are sent without their zone and JSON columns with other key orders, but a text that looks like either is unchanged', () => {
  const row = {
    id: 'm1',
    created_at: '2026-07-14T18:00:00.120Z',
    updated_at: '2026-07-15T02:00:00.000000',
    deleted_at: null,
    metadata: '{"parts":[{"text":"好","id":1}],"b":1,"a":2}',
    content: '{"b":1,"a":2}',
    title: '2026-07-14T18:00:00.000Z',
  };
  // 18:00 in UTC is 02:00 the next day at eight hours ahead. `toEqual` treats an undefined `id`
  // like a missing one.
  expect(wireRow(row)).toEqual({
    ...row,
    id: undefined,
    created_at: '2026-07-15T02:00:00.120000',
    metadata: '{"a":2,"b":1,"parts":[{"id":1,"text":"好"}]}',
  });
});

test('deeply nested JSON is sent too, with the keys as they are', () => {
  // Makes 18,000 levels, far beyond the 500 up to which keys are reordered.
  const metadata = '{"b":['.repeat(9000) + ']}'.repeat(9000);
  const row = { id: 'm1', metadata };
  expect(wireRow(row)).toEqual({ metadata });
});
