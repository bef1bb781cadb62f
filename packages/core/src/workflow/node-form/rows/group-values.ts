import { ownValue } from '../../../value/own-value';
import { shownChoices } from '../choices/saved-choice';
import { defaultValues } from '../default-values';
import { isFieldVisible } from '../field-visibility';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';

// A group saves one map with a key for each child. In an addable group a child is added exactly while the map holds its
// key, whatever it holds there.

type Values = Readonly<Record<string, unknown>>;

export const groupValues = (held: unknown): Values => plainObjectOf(held) ?? {};

/** What the children are set to that the group does not hold. */
export const groupDefaults = ({ fields = [] }: NodeField): Values => defaultValues(fields);

/** The children whose rule holds. `values` are those of the form around the group. */
export function allowedChildren(group: NodeField, held: unknown, values: Values): NodeField[] {
  const { fields = [] } = group;
  const own = shownChoices(fields, { ...groupDefaults(group), ...groupValues(held) });
  return fields.filter((child) => isFieldVisible(child, own, values));
}

/** The children to draw. */
export const shownChildren = (group: NodeField, held: unknown, values: Values) =>
  allowedChildren(group, held, values).filter((child) => !group.addable || isAdded(held, child));

/** The children that the menu of an addable group offers. */
export const optionsToAdd = (group: NodeField, held: unknown, values: Values) =>
  allowedChildren(group, held, values).filter((child) => group.addable && !isAdded(held, child));

/** The values that a child reads: those of the form, and over them those of its own group. */
export const handedDown = ({ fields = [] }: NodeField, held: unknown, values: Values): Values => ({
  ...values,
  ...shownChoices(fields, groupValues(held)),
});

/** The part of the group's worked-out value that belongs to one child. */
export const childPreview = (preview: unknown, held: unknown, child: NodeField): unknown =>
  previewOf(child, ownValue(groupValues(held), child.key), ownValue(groupValues(preview), child.key));

export const withChild = (held: unknown, { key }: NodeField, next: unknown): Values => ({
  ...groupValues(held),
  [key]: next,
});

export const withOption = (held: unknown, child: NodeField): Values =>
  withChild(held, child, child.default ?? null);

/** Without the key the run reads the option as never added, which is not the same as an empty one. */
export const withoutOption = (held: unknown, { key }: NodeField): Values =>
  Object.fromEntries(Object.entries(groupValues(held)).filter(([each]) => each !== key));

const isAdded = (held: unknown, { key }: NodeField) => Object.hasOwn(groupValues(held), key);
