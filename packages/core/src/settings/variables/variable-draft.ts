import type { RowCall } from '../../list-table/list-answer';
import { textOrNull } from '../../text/text-or-null';
import type { VariablePlace } from './variable-requests';
import { nameIsAllowed, valueIsTooLong } from './variable-rules';
import { VARIABLE_NAME_FORMAT, VARIABLE_VALUE_TOO_LONG } from './variable-words';

export interface VariableDraft {
  /** The place of a new variable. Empty when editing, because a variable cannot be moved. */
  place: string;
  name: string;
  value: string;
}

export type VariableMessages = Partial<Record<keyof VariableDraft, string>>;

/** The data for editing a variable, from its row in the list. */
export interface VariableEdit {
  /** The address to which changes are sent. */
  address: string;
  name: string;
  value: string;
  placeLabel: string;
  /** With this value, the site can refuse the change if somebody else has changed the variable meanwhile. */
  version: string | null;
}

/** Null for all actions except 編輯. */
export function variableDialogOf({ key, url, values }: RowCall): VariableEdit | null {
  if (key !== 'edit') return null;
  return {
    address: url,
    ...variableTextsOf(values),
    placeLabel: textOf(values.place),
    version: textOrNull(values.version),
  };
}

export const variableTextsOf = ({ name, value }: RowCall['values']) => ({
  name: textOf(name),
  value: textOf(value),
});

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

/** The errors that are shown under the fields while typing. */
export function variableDraftMessages({ name, value }: VariableDraft): VariableMessages {
  return {
    ...(name !== '' && !nameIsAllowed(name) && { name: VARIABLE_NAME_FORMAT }),
    ...(valueIsTooLong(value) && { value: VARIABLE_VALUE_TOO_LONG }),
  };
}

/** Accepts numbers, because the site may send a value that consists of digits as a number. */
const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
