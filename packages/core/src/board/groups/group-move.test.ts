/*
 * Checks what moving a card between groups, or starting one in a group, does to the grouping field
 * and who may do it. Fields and views are parsed through their real shapes, and each test passes
 * them to the functions of `group-move` with one setting or permission changed. The field has id 1
 * throughout, which links the values, the layout entry `field:1` and the permission lists.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableFieldShape } from '../../custom-table/field/custom-table-field';
import {
  EMPTY_GROUP_TOKEN,
  groupKeyOf,
  groupTokenOf,
  TICKED_KEY,
} from '../../custom-table/row-grouping/group-token';
import { tableViewShapes } from '../../table-view/table-view';
import {
  acceptsDrop,
  groupMoveValues,
  groupNewCardOverride,
  mayMoveCard,
  mayStartInGroup,
} from './group-move';

const field = (type: string, more: object = {}) => v.parse(customTableFieldShape, { id: 1, type, ...more });
const status = field('select', {
  options: [
    { id: 'new', name: '新' },
    { id: 'done', name: '完成' },
  ],
});
/**
 * `settings` goes into the layout entry of the field, `more` into the view itself, where the
 * person's permissions are.
 */
const view = (settings: object = {}, more: object = {}) =>
  v.parse(tableViewShapes.board, {
    id: 'v',
    name: 'v',
    custom_table_id: 't',
    field_layout: [{ entry: 'field:1', width: 'full', hidden: false, ...settings }],
    ...more,
  });
/**
 * Tokens are for `groupMoveValues`, `groupNewCardOverride` and `mayStartInGroup`. `acceptsDrop`
 * and `mayMoveCard` take the bare key, with null for the group without a value.
 */
const [fresh, ticked] = [groupTokenOf('new'), groupTokenOf(TICKED_KEY)];
const lin = { id: 'lin', name: '林', avatarUrl: 'lin.svg' };

// Without a `person` in the group, the value is built from the key alone, with null for name and
// avatar. A field for many people gets a list.
test.each([
  ['a choice', status, fresh, null, 'new'],
  ['no choice', status, EMPTY_GROUP_TOKEN, null, null],
  ['a tick', field('checkbox'), ticked, null, true],
  ['no tick', field('checkbox'), EMPTY_GROUP_TOKEN, null, false],
  ['a known person', field('user'), groupTokenOf('lin'), { person: lin }, lin],
  ['another person', field('user'), groupTokenOf('x'), {}, { id: 'x', name: null, avatarUrl: null }],
  ['one of many people', field('user', { is_multiple: true }), groupTokenOf('lin'), { person: lin }, [lin]],
])('a new card in the group of %s has its value', (_, groupField, token, group, value) => {
  expect(groupMoveValues(groupField, token, group)).toEqual({ 1: value });
  expect(groupNewCardOverride(groupField, token, group)).toEqual({ fieldId: 1, value });
});

test("a card can be dropped into a group only if the person may give it the group's value", () => {
  const row = { read_only: false, option_access: { 1: ['new'] } };
  const accepts = (from: string | null, to: string | null, drawn = view()) =>
    acceptsDrop(row, status, from, to, drawn);
  // In turn: the same group, an option on the person's list, an option not on it, and emptying a
  // field that is not required.
  expect([accepts('new', 'new'), accepts(null, 'new'), accepts('new', 'done'), accepts('new', null)]).toEqual(
    [false, true, false, true],
  );
  expect(accepts('new', null, view({ required: true }))).toBe(false);
  // Unticking gives the value false and does not empty the field, so `required` does not prevent
  // it.
  expect(acceptsDrop(row, field('checkbox'), TICKED_KEY, null, view({ required: true }))).toBe(true);
  // Here the key is the group that the card leaves: a person who may not pick `done` may not take
  // a card out of it either.
  expect([mayMoveCard(row, status, 'new'), mayMoveCard(row, status, 'done')]).toEqual([true, false]);
  expect(mayMoveCard({ ...row, field_access: { 'field:1': 'view' } }, status, 'new')).toBe(false);
});

// A default of `done` that the person may not pick closes even the column `new`, since the new row
// could not be kept there.
test.each([
  ['no restrictions', view(), 'none new done'],
  ['a required field', view({ required: true }), 'new done'],
  ['a field that the person may not change', view({}, { field_words: { 'field:1': 'view' } }), ''],
  ['permission for a single option', view({}, { option_words: { 1: ['new'] } }), 'none new'],
  [
    'a default value that the person may not choose',
    view({ default_value: 'done' }, { option_words: { 1: ['new'] } }),
    '',
  ],
  [
    'a default value that the person may choose',
    view({ default_value: 'new' }, { option_words: { 1: ['new'] } }),
    'none new',
  ],
])('with %s, only the columns in which a new card would stay have the button 新增', (_, drawn, expected) => {
  const offered = [EMPTY_GROUP_TOKEN, fresh, groupTokenOf('done')].filter((token) =>
    mayStartInGroup(drawn, [drawn], status, token),
  );
  expect(offered.map((token) => groupKeyOf(token) ?? 'none').join(' ')).toBe(expected);
  // A view that cannot take new rows offers no column, whatever its permissions.
  expect(mayStartInGroup(drawn, [], status, fresh)).toBe(false);
});
