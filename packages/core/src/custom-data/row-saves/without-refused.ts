import { failureOf } from '../../http/request-failures';
import { holdsSameData } from '../../value/holds-same-data';
import { isFilledText } from '../../text/is-filled-text';
import { isRecord } from '../../value/is-record';
import type { FieldValues } from '../row/custom-data-row';

export interface RefusedValue {
  fieldId: string;
  /** The site's sentence for the person. */
  reason: string | null;
  value: unknown;
}

const FIELD_KEY = /^values\.(\d+)(?:\.|$)/;

/**
 * The waiting edits without those that a 422 names. Kept, a value that the site never takes would fail every later
 * save of the row. Null when nothing is dropped: an edit that was changed since it was sent may be fine now.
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
    if (!fieldId || reasons.has(fieldId) || !waitsAsSent(fieldId, sent, pending)) continue;
    const reason: unknown = Array.isArray(messages) ? messages[0] : messages;
    reasons.set(fieldId, isFilledText(reason) ? reason : null);
  }
  if (reasons.size === 0) return null;
  return {
    kept: Object.fromEntries(Object.entries(pending).filter(([id]) => !reasons.has(id))),
    refused: [...reasons].map(([fieldId, reason]) => ({ fieldId, reason, value: sent[fieldId] })),
  };
}

/** Whether the edit that waits for the field is the one that was sent. */
export const waitsAsSent = (fieldId: string, sent: FieldValues, pending: FieldValues): boolean =>
  Object.hasOwn(sent, fieldId) &&
  Object.hasOwn(pending, fieldId) &&
  holdsSameData(sent[fieldId], pending[fieldId]);
