import { hasSameJson } from '../../json/has-same-json';
import { ownValue } from '../../value/own-value';
import { holdsATypedWord } from './choices/saved-choice';
import { objectOf, plainObjectOf, textOf } from './held-values';
import type { NodeField } from './node-type';
import { wrapperOf } from './rows/collection-wrapper';

// A workflow does not read every field from its own key, because nodes of other programs store some elsewhere. A form
// reads and writes each field where the workflow reads it. So such a node keeps its form, and opening it changes
// nothing.

type Values = Readonly<Record<string, unknown>>;

/** Where a value is stored: under a key of its level, or deeper within the value of that key. */
export interface FieldPlace {
  key: string;
  inside: readonly string[];
}

/** An undefined value removes the key. */
export type FieldWrite = readonly [key: string, value: unknown];

/** The place from which the workflow reads the field. Null if it is the field's own key. */
export function placeOf(fields: readonly NodeField[], values: Values, field: NodeField): FieldPlace | null {
  const { inWrapper, n8nKeys = [] } = field;
  const sibling = inWrapper && fields.find(({ key }) => key === inWrapper.field);
  if (sibling && wrapperOf(ownValue(values, sibling.key), sibling))
    return { key: sibling.key, inside: [inWrapper.key] };

  const picker = fields.find(
    (each) => isForTypedWord(field, each) && holdsATypedWord(ownValue(values, each.key), each),
  );
  if (picker) return { key: picker.key, inside: [] };

  if (holdsValue(values, field.key)) return null;
  const key =
    n8nKeys.find((each) => holdsValue(values, each)) ?? n8nKeys.find((each) => Object.hasOwn(values, each));
  if (key !== undefined) return { key, inside: [] };
  return Object.hasOwn(values, field.key) ? null : optionsPlaceOf(values, field);
}

/** The box for the typed text of a select is the one that appears only with the option for it. */
const isForTypedWord = ({ kind, showWhen = {} }: NodeField, { key, typedWord }: NodeField): boolean =>
  typedWord !== undefined &&
  kind === 'text' &&
  [showWhen].flat().some((rule) => hasSameJson([ownValue(rule, key)].flat(), [typedWord.choice]));

/** The value of the field that the workflow uses. */
export const fieldValueIn = (fields: readonly NodeField[], values: Values, field: NodeField): unknown =>
  fieldValueAt(placeOf(fields, values, field), values, field);

/**
 * The value at `place`, which is the result of `placeOf`. `values` may also be the results of expressions, because they
 * have the same structure.
 */
export function fieldValueAt(place: FieldPlace | null, values: Values, field: NodeField): unknown {
  if (!place) return withTopSettings(field, values);
  const held = valueInside(ownValue(values, place.key), place.inside);
  return field.optionsList && place.key === OPTIONS ? joinedList(held, field.optionsList) : held;
}

/** The values of all fields of a level. Other keys are not changed. */
export function fieldValuesIn(fields: readonly NodeField[], values: Values): Record<string, unknown> {
  const read = fields.map((field) => [field.key, fieldValueIn(fields, values, field)] as const);
  return { ...values, ...Object.fromEntries(read.filter(([, value]) => value !== undefined)) };
}

/**
 * The change for editing a field, in the place from which it is read. For a field at the top level of a form, use
 * `fieldWrites`.
 */
export function fieldWrite(
  fields: readonly NodeField[],
  values: Values,
  field: NodeField,
  next: unknown,
): FieldWrite {
  const place = placeOf(fields, values, field);
  if (!place) return [field.key, next];
  return [place.key, withValueInside(ownValue(values, place.key), place.inside, next)];
}

/** All changes for editing a field, to be applied in this order. */
export function fieldWrites(
  fields: readonly NodeField[],
  values: Values,
  field: NodeField,
  next: unknown,
): FieldWrite[] {
  if (field.readsTopFirst) return groupWrites(field, field.readsTopFirst, values, plainObjectOf(next) ?? {});
  const place = placeOf(fields, values, field);
  if (!field.optionsList || place?.key !== OPTIONS) return [fieldWrite(fields, values, field, next)];
  // The edited text cannot be converted back to a list, so the list is removed. Otherwise the workflow would use it
  // again once the text is cleared.
  const options = withValueInside(ownValue(values, OPTIONS), place.inside, undefined);
  return [
    [field.key, next],
    [OPTIONS, options],
  ];
}

/** The key under which other programs store optional settings. */
const OPTIONS = 'options';

function optionsPlaceOf(values: Values, field: NodeField): FieldPlace | null {
  const options = field.fallsBackToOptions && plainObjectOf(ownValue(values, OPTIONS));
  const inside = (field.optionsKey ?? field.key).split('.');
  return options && valueInside(options, inside) !== undefined ? { key: OPTIONS, inside } : null;
}

function joinedList(held: unknown, { rows, key }: NonNullable<NodeField['optionsList']>): unknown {
  const list = objectOf(ownValue(objectOf(held), rows));
  if (!list) return held;
  return Object.values(list)
    .map((row) => textOf(ownValue(objectOf(row), key)))
    .filter((text) => text !== '')
    .join(',');
}

function withTopSettings({ key, readsTopFirst }: NodeField, values: Values): unknown {
  const held = ownValue(values, key);
  const top = (readsTopFirst ?? []).filter((each) => ownValue(values, each) !== undefined);
  if (top.length === 0) return held;
  return { ...plainObjectOf(held), ...Object.fromEntries(top.map((each) => [each, values[each]])) };
}

function groupWrites(group: NodeField, topKeys: readonly string[], values: Values, edited: Values) {
  const held = plainObjectOf(ownValue(values, group.key)) ?? {};
  const read = (plainObjectOf(withTopSettings(group, values)) ?? {}) as Values;
  // If a removed setting is also at the top level of the node, only that one is removed. The copy in the group is then
  // used, and the next removal deletes it.
  const isAtTop = (key: string) => topKeys.includes(key) && ownValue(values, key) !== undefined;
  const kept = Object.entries(held).filter(([key]) => ownValue(edited, key) !== undefined || isAtTop(key));
  const own = Object.entries(edited).filter(([key]) => !topKeys.includes(key));
  const next = Object.fromEntries([...kept, ...own]);

  const writes: FieldWrite[] = topKeys
    .filter((key) => !hasSameJson(ownValue(edited, key), ownValue(read, key)))
    .map((key) => [key, ownValue(edited, key)]);
  return hasSameJson(next, held) ? writes : [[group.key, next] as const, ...writes];
}

const holdsValue = (values: Values, key: string) => (ownValue(values, key) ?? null) !== null;

const valueInside = (held: unknown, path: readonly string[]): unknown =>
  path.reduce<unknown>((value, key) => ownValue(plainObjectOf(value), key), held);

function withValueInside(held: unknown, path: readonly string[], next: unknown): unknown {
  const [key, ...deeper] = path;
  if (key === undefined) return next;
  const map = plainObjectOf(held) ?? {};
  const value = withValueInside(ownValue(map, key), deeper, next);
  if (value !== undefined) return { ...map, [key]: value };
  return Object.fromEntries(Object.entries(map).filter(([each]) => each !== key));
}
