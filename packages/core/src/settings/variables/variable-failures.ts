import { errorMessage, sortFieldMessages, wordsWithoutResponse } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';
import { knownValueOf } from '../../value/known-value-of';
import { SAVE_FAILED } from '../settings-words';
import type { VariableDraft, VariableEdit, VariableMessages } from './variable-draft';
import { VARIABLE_GONE, VARIABLE_NOT_CHANGEABLE, VARIABLE_PLACE_NOT_ADDABLE } from './variable-words';

export interface VariableFormErrors {
  fields: VariableMessages;
  /** Empty if there is no such error. */
  failure: string;
}

export const NO_VARIABLE_ERRORS: VariableFormErrors = { fields: {}, failure: '' };

const FIELDS: readonly (keyof VariableDraft)[] = ['place', 'name', 'value'];
/** After these responses, the shown list is out of date. */
const OUT_OF_DATE_STATUSES: readonly (number | undefined)[] = [403, 404, 409];

/** Errors of a field are shown under it, and all others below the form. */
export function variableErrorsOf(failure: unknown, editing: VariableEdit | null): VariableFormErrors {
  const fields = variableFieldMessages(failure);
  const isShownAtField = failureOf(failure)?.status === 422 && Object.keys(fields).length > 0;
  return { fields, failure: isShownAtField ? '' : variableSaveFailureOf(failure, editing) };
}

export const variableFieldMessages = (failure: unknown): VariableMessages =>
  sortFieldMessages(failureOf(failure)?.body?.errors, (key) => knownValueOf(key, FIELDS)).fields;

export function variableSaveFailureOf(failure: unknown, editing: VariableEdit | null): string {
  const unanswered = wordsWithoutResponse(failure);
  if (unanswered !== null) return unanswered;
  const { status, body } = failureOf(failure) ?? {};
  if (status === 404 && editing) return VARIABLE_GONE;
  // With a `code`, the refusal has another reason, which the site's own message explains.
  if (status === 403 && body?.code == null)
    return editing ? VARIABLE_NOT_CHANGEABLE : VARIABLE_PLACE_NOT_ADDABLE;
  return errorMessage(failure, SAVE_FAILED);
}

export const listIsOutOfDateAfter = (failure: unknown): boolean =>
  OUT_OF_DATE_STATUSES.includes(failureOf(failure)?.status);
