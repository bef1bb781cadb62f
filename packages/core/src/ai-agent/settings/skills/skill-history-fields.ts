/*
 * Lists the three texts of one recorded skill version with the form's labels, in the form's order.
 */
import { recordText } from '../../../history/history-record';
import { SKILL_FIELD_LABELS } from './skill-words';

export function skillHistoryFields(record: {
  content?: Record<string, unknown>;
}): { label: string; value: string }[] {
  return (['label', 'description', 'prompt'] as const).map((field) => ({
    label: SKILL_FIELD_LABELS[field],
    value: recordText(record, field),
  }));
}
