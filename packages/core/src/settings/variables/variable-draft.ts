import { trimLikeTheServer } from '../../custom-table/trim-like-the-server';
import type { RowCall } from '../../list-table/list-answer';
import { textOrNull } from '../../text/text-or-null';
import type { NewVariablePayload, VariableChangePayload, VariablePlace } from './variable-requests';
import { nameIsAllowed, valueIsTooLong } from './variable-rules';
import { VARIABLE_NAME_FORMAT, VARIABLE_VALUE_TOO_LONG } from './variable-words';

export interface VariableDraft {
  /** Where a new Variable is added. Empty for a change, which never moves one. */
  place: string;
  name: string;
  value: string;
}

export type VariableMessages = Partial<Record<keyof VariableDraft, string>>;

/** A Variable as its row in the list hands it to the form. */
export interface VariableEdit {
  /** Where a change is saved. */
  address: string;
  name: string;
  value: string;
  placeLabel: string;
  /** Lets the site refuse a change of a Variable that somebody else has changed since. */
  version: string | null;
}

/** Null for every row button but 編輯. */
export function variableDialogOf({ key, url, values }: RowCall): VariableEdit | null {
  if (key !== 'edit') return null;
  return {
    address: url,
    name: textOf(values.name),
    value: textOf(values.value),
    placeLabel: textOf(values.place),
    version: textOrNull(values.version),
  };
}

export const variableDraftOf = (places: readonly VariablePlace[]): VariableDraft => ({
  place: places[0]?.value ?? '',
  name: '',
  value: '',
});

export const variableEditDraftOf = ({ name, value }: VariableEdit): VariableDraft => ({
  place: '',
  name,
  value,
});

export function canSaveVariable({ place, name, value }: VariableDraft, { creating } = { creating: true }) {
  return (!creating || place !== '') && nameIsAllowed(name) && !valueIsTooLong(value);
}

/** What is said under the fields as they are typed. */
export function variableDraftMessages({ name, value }: VariableDraft): VariableMessages {
  return {
    ...(name !== '' && !nameIsAllowed(name) && { name: VARIABLE_NAME_FORMAT }),
    ...(valueIsTooLong(value) && { value: VARIABLE_VALUE_TOO_LONG }),
  };
}

export function variablePayloadOf(draft: VariableDraft, editing: null): NewVariablePayload;
export function variablePayloadOf(draft: VariableDraft, editing: VariableEdit): VariableChangePayload;
export function variablePayloadOf({ place, name, value }: VariableDraft, editing: VariableEdit | null) {
  const named = { name: trimLikeTheServer(name), value };
  if (!editing) return { place, ...named };
  return editing.version === null ? named : { ...named, version: editing.version };
}

/** Numbers too, since the site may write a value of digits as one. */
const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
