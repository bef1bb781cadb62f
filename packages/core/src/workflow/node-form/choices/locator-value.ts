import { ownValue } from '../../../value/own-value';
import { cellText } from '../cell-text';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';

/** Refers to one thing, such as a table. It was picked from a list, or its id or name was typed. */
export interface LocatorValue {
  /** By this key, other programs recognise this type of value. */
  __rl: true;
  mode: string;
  /** An expression begins with "=". */
  value: string;
}

/** In this mode the thing is picked from the site's list. In all others it is typed. */
export const LIST_MODE = 'list';

/** A plain value counts as an id. Graphs that were written by hand often have one. */
export function locatorValueOf(saved: unknown): LocatorValue {
  const map = plainObjectOf(saved);
  if (!map || !Object.hasOwn(map, '__rl')) return locatorValue('id', saved);
  const mode = ownValue(map, 'mode');
  return locatorValue(typeof mode === 'string' ? mode : LIST_MODE, ownValue(map, 'value'));
}

/** The value to save after a pick or an edit. After a change of the mode it is empty. */
export const locatorValue = (mode: string, value: unknown = ''): LocatorValue => ({
  __rl: true,
  mode,
  value: cellText(value),
});

/** The field for typing the id or name. */
export const locatorBoxField = (field: NodeField, mode: string): NodeField => ({
  kind: 'text',
  key: `${field.key}-${mode}`,
  label: field.modes?.find(({ value }) => value === mode)?.label ?? field.label,
  description: '',
  default: null,
  required: false,
  allowsExpression: field.allowsExpression,
});

/** The result of the expression in this field. */
export const locatorPreview = (preview: unknown, field: NodeField, saved: unknown): unknown =>
  previewOf(field, saved, plainObjectOf(preview) ? ownValue(plainObjectOf(preview), 'value') : preview);
