import { ownValue } from '../../../value/own-value';
import { shownChoices } from '../choices/saved-choice';
import { defaultValues } from '../default-values';
import { isFieldVisible } from '../field-visibility';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';

// The value of a group is an object with a key for each field in it. If fields can be added to the group, a field
// counts as added if the object has its key, whatever its value is.

type Values = Readonly<Record<string, unknown>>;

export const groupValues = (held: unknown): Values => plainObjectOf(held) ?? {};

/** The default values of the fields in the group. */
const groupDefaults = ({ fields = [] }: NodeField): Values => defaultValues(fields);

/** The fields whose rule is met. `values` are those of the form around the group. */
export function allowedChildren(group: NodeField, held: unknown, values: Values): NodeField[] {
  const { fields = [] } = group;
  const own = shownChoices(fields, { ...groupDefaults(group), ...groupValues(held) });
  return fields.filter((child) => isFieldVisible(child, own, values));
}

/** The fields that are shown. */
export const shownChildren = (group: NodeField, held: unknown, values: Values) =>
  allowedChildren(group, held, values).filter((child) => !group.addable || isAdded(held, child));

/** The fields that can be added. */
export const optionsToAdd = (group: NodeField, held: unknown, values: Values) =>
  allowedChildren(group, held, values).filter((child) => group.addable && !isAdded(held, child));

/** The values for a field in the group: those of the form, replaced by those of the group. */
export const valuesForChild = ({ fields = [] }: NodeField, held: unknown, values: Values): Values => ({
  ...values,
  ...shownChoices(fields, groupValues(held)),
});

/** The result of the expression in one field of the group. */
export const childPreview = (preview: unknown, held: unknown, child: NodeField): unknown =>
  previewOf(child, ownValue(groupValues(held), child.key), ownValue(groupValues(preview), child.key));

export const withChild = (held: unknown, { key }: NodeField, next: unknown): Values => ({
  ...groupValues(held),
  [key]: next,
});

export const withOption = (held: unknown, child: NodeField): Values =>
  withChild(held, child, child.default ?? null);

/** Removes the key, because an empty value would still count as added. */
export const withoutOption = (held: unknown, { key }: NodeField): Values =>
  Object.fromEntries(Object.entries(groupValues(held)).filter(([each]) => each !== key));

const isAdded = (held: unknown, { key }: NodeField) => Object.hasOwn(groupValues(held), key);
