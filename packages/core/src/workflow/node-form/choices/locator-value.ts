import { ownValue } from '../../../value/own-value';
import { cellText } from '../cell-text';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';

/** What names one thing: picked from a list, or typed as an id or a name. */
export interface LocatorValue {
  /** By this key other programs tell the map from other maps. */
  __rl: true;
  mode: string;
  /** An Expression begins with "=". */
  value: string;
}

/** The mode in which the thing is picked from the site's list. In every other mode it is typed. */
export const LIST_MODE = 'list';

/** A bare value, as a graph written by hand often holds, is an id. */
export function locatorValueOf(saved: unknown): LocatorValue {
  const map = plainObjectOf(saved);
  if (!map || !Object.hasOwn(map, '__rl')) return locatorValue('id', saved);
  const mode = ownValue(map, 'mode');
  return locatorValue(typeof mode === 'string' ? mode : LIST_MODE, ownValue(map, 'value'));
}

/** What a pick or an edit saves. Another mode begins with an empty value. */
export const locatorValue = (mode: string, value: unknown = ''): LocatorValue => ({
  __rl: true,
  mode,
  value: cellText(value),
});

/** The box in which the thing is typed. */
export const locatorBoxField = (field: NodeField, mode: string): NodeField => ({
  kind: 'text',
  key: `${field.key}-${mode}`,
  label: field.modes?.find(({ value }) => value === mode)?.label ?? field.label,
  description: '',
  default: null,
  required: false,
  allowsExpression: field.allowsExpression,
});

/** The part of the locator's worked-out value that belongs to its box. */
export const locatorPreview = (preview: unknown, field: NodeField, saved: unknown): unknown =>
  previewOf(field, saved, plainObjectOf(preview) ? ownValue(plainObjectOf(preview), 'value') : preview);
