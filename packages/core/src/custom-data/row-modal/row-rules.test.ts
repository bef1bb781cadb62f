/*
 * Tests the rules that decide what a person sees of a row: the actions in its tool bar and on its
 * card, whether it counts as public, and the colour of its card. Rows are parsed from partial
 * data, so each case names just the properties it depends on.
 */
import { expect, test } from 'vitest';
import { boardColorOf } from '../../custom-table/option-colors/option-colors';
import { customDataRowShape } from '../row/custom-data-row';
import { cardStepsOf, forceDeleteQuestionOf, rowToolBarSteps } from '../row/row-steps';
import * as v from 'valibot';
import { mayChangeRowPublic, rowPublicNote, rowShownPublic } from '../share/row-share-rules';

const rowOf = (fields: object) => v.parse(customDataRowShape, { id: 'r', custom_table_id: 't', ...fields });

test('a row offers the actions that the person may take', () => {
  const own = rowOf({ can_trash: true, pinned_at: '2026-01-01T00:00:00Z' });
  const read = rowOf({ read_only: true });
  // Joining the steps into one string makes the comparison cover their order too.
  const bar = (row: typeof own, mayEdit: boolean, isDraft = false) =>
    rowToolBarSteps(row, mayEdit, isDraft).join(' ');
  expect(bar(own, true)).toBe('change-table convert unpin archive share history trash');
  expect(bar(read, false)).toBe('share history');
  expect(bar(own, true, true)).toBe('');

  expect(cardStepsOf(own, 'rows')).toEqual(['togglePin', 'archive', 'trash']);
  expect(cardStepsOf(own, 'archive')).toEqual(['unarchive', 'trash']);
  expect(cardStepsOf(read, 'rows')).toEqual([]);
  expect(cardStepsOf(own, 'trash')).toEqual(['restore']);
  expect(cardStepsOf(rowOf({ can_delete_forever: true }), 'trash')).toEqual(['restore', 'forceDelete']);
  // The question must not reveal a title that the row hides.
  expect(forceDeleteQuestionOf(rowOf({ title: '密', shows_title: false })).title).toBe(
    '永久刪除「無標題」？',
  );
});

test('a row that uses the permissions of its table shows whether its view is public', () => {
  const view = { kind: 'board', is_public: true } as const;
  // Only the first argument differs, so the public view counts just for the row that uses its
  // table's permissions.
  expect([rowShownPublic(true, view, false), rowShownPublic(false, view, false)]).toEqual([true, false]);
  expect(rowPublicNote(true, '出貨總表', view)).toContain('資料表「出貨總表」的權限，公開與否跟著看板');
  expect(rowPublicNote(false, '出貨總表', view)).toBe(null);
  expect(mayChangeRowPublic(true, false, false)).toBe(true);
  expect(mayChangeRowPublic(true, null, false)).toBe(false);
});

test('a card has the colour of its first option that has one', () => {
  const field = { id: 4, option_colors: { a: 'green', b: 'teal' } };
  const table = { fields: [field] } as unknown as Parameters<typeof boardColorOf>[1];
  // Option b has 'teal' but yields null by itself, so ['b', 'a'] passes over it and takes the
  // green of a.
  const colors = [['b', 'a'], 'a', 'b', 'gone', null].map((value) => boardColorOf(4, table, { 4: value }));
  expect(colors).toEqual(['green', 'green', null, null, null]);
  expect([boardColorOf(null, table, { 4: 'a' }), boardColorOf(4, undefined, { 4: 'a' })]).toEqual([
    null,
    null,
  ]);
});
