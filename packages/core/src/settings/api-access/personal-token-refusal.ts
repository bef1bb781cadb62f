/*
 * Sorts a failed token request into messages for the form's fields and one general line.
 */
import { errorMessage, sortFieldMessages } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';
import { PERSONAL_TOKEN_MAKE_FAILED } from './api-access-words';

const FIELDS = ['name', 'scopes', 'lifetime'] as const;

export type PersonalTokenField = (typeof FIELDS)[number];

export interface PersonalTokenRefusal {
  messages: Partial<Record<PersonalTokenField, string>>;
  /** The error message that belongs to no field of the form. */
  failure: string;
}

export function personalTokenRefusal(error: unknown): PersonalTokenRefusal {
  // Only an exact name matches: a key such as `scopes.0` finds no field.
  const { fields: messages } = sortFieldMessages(failureOf(error)?.body?.errors, (key) =>
    FIELDS.find((field) => field === key),
  );
  const hasFieldMessage = Object.keys(messages).length > 0;
  // The general line is empty once a field has a message, so the form does not report one failure
  // twice.
  return { messages, failure: hasFieldMessage ? '' : errorMessage(error, PERSONAL_TOKEN_MAKE_FAILED) };
}
