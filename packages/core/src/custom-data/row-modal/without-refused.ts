import { failureOf } from '../../http/request-failures';
import { holdsSameData } from '../../value/holds-same-data';
import { isFilledText } from '../../text/is-filled-text';
import { isRecord } from '../../value/is-record';
import type { FieldValues } from '../row/custom-data-row';

export interface RefusedValue {
  fieldId: string;
  /** The site's explanation for the person. */
  reason: string | null;
  value: unknown;
}

const FIELD_KEY = /^values\.(\d+)(?:\.|$)/;

/**
 * The unsaved edits without those that a 422 refuses. If they stayed, every later save of the row would fail. An edit
 * that was changed after it was sent stays, because it may be valid now. Null if nothing is dropped.
 */
export function withoutRefused(
  error: unknown,
  sent: FieldValues,
  pending: FieldValues,
): { kept: FieldValues; refused: RefusedValue[] } | null {
  const failure = failureOf(error);
  const errors = failure?.status === 422 ? failure.body?.errors : null;
  if (!isRecord(errors)) return null;

  const reasons = new Map<string, string | null>();
  for (const [key, messages] of Object.entries(errors)) {
    const fieldId = FIELD_KEY.exec(key)?.[1];
    if (!fieldId || reasons.has(fieldId) || !isUnchangedSinceSent(fieldId, sent, pending)) continue;
    const reason: unknown = Array.isArray(messages) ? messages[0] : messages;
    reasons.set(fieldId, isFilledText(reason) ? reason : null);
  }
  if (reasons.size === 0) return null;
  return {
    kept: Object.fromEntries(Object.entries(pending).filter(([id]) => !reasons.has(id))),
    refused: [...reasons].map(([fieldId, reason]) => ({ fieldId, reason, value: sent[fieldId] })),
  };
}

/** Whether the unsaved value of the field is still the one that was sent. */
export const isUnchangedSinceSent = (fieldId: string, sent: FieldValues, pending: FieldValues): boolean =>
  Object.hasOwn(sent, fieldId) &&
  Object.hasOwn(pending, fieldId) &&
  holdsSameData(sent[fieldId], pending[fieldId]);
