/*
 * Checks which fields of a group are shown or offered, and how adding and removing one changes the
 * held object. A rule is tested against the group's own values and defaults together with the
 * values of the form around it.
 */
import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { expect, it } from 'vitest';
import {
  allowedChildren,
  valuesForChild,
  optionsToAdd,
  shownChildren,
  withoutOption,
  withOption,
} from './group-values';

const group = nodeField({
  key: 'options',
  kind: 'group',
  addable: true,
  fields: [
    { key: 'format', default: 'json' },
    { key: 'indent', showWhen: { format: 'json' } },
    { key: 'clash', showWhen: { output: 'merged' } },
  ],
});
const keysOf = (fields: readonly { key: string }[]) => fields.map(({ key }) => key);

it('shows the fields that were added, and offers the others whose rule is met', () => {
  const values = { output: 'merged', format: 'of the form' };
  // The group's default "json" wins over the form's own "format", so "indent" is allowed. "clash"
  // depends on "output", which only the form has.
  expect(keysOf(allowedChildren(group, null, values))).toEqual(['format', 'indent', 'clash']);
  expect(keysOf(allowedChildren(group, { format: 'csv' }, {}))).toEqual(['format']);

  const held = withOption([], group.fields![1]!);
  // The key is written even without a default, because its presence alone marks the field as
  // added.
  expect(held).toEqual({ indent: null });
  expect(keysOf(shownChildren(group, held, values))).toEqual(['indent']);
  expect(keysOf(optionsToAdd(group, held, values))).toEqual(['format', 'clash']);
  expect(withoutOption({ ...held, unknown: 1 }, group.fields![1]!)).toEqual({ unknown: 1 });
  expect(valuesForChild(group, { format: 'csv' }, values)).toEqual({ output: 'merged', format: 'csv' });
  // Without `addable`, allowed fields are shown although nothing is held.
  expect(keysOf(shownChildren({ ...group, addable: undefined }, null, {}))).toEqual(['format', 'indent']);
});
