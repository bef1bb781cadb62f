import { NEW_ROW_KEY, subjectKey, type RowSubject } from '@velmora/core/ai-agent/settings/lists/row-subject';
import { useState } from 'react';

/**
 * A React key, so that each row has its own form. When a new row is created (`madeId`), its form keeps the key, so that
 * typed text, focus and caret are not lost.
 */
export function useFormKey(subject: RowSubject, madeId: string | null): number {
  const shown = subjectKey(subject);
  const [form, setForm] = useState({ shown, key: 0 });
  if (form.shown === shown) return form.key;

  const isSameForm = form.shown === NEW_ROW_KEY && shown === madeId;
  const next = { shown, key: isSameForm ? form.key : form.key + 1 };
  setForm(next);
  return next.key;
}
