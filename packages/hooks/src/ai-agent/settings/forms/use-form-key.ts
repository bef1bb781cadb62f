import { NEW_ROW_KEY, subjectKey, type RowSubject } from '@velmora/core/ai-agent/settings/lists/row-subject';
import { useState } from 'react';

/**
 * A key under which each row's form is drawn anew. The form of a new row keeps its key when the row is made
 * (`madeId`), so that nobody who types on loses a word, the focus or the caret.
 */
export function useFormKey(subject: RowSubject, madeId: string | null): number {
  const shown = subjectKey(subject);
  const [form, setForm] = useState({ shown, key: 0 });
  if (form.shown === shown) return form.key;

  const goesOn = form.shown === NEW_ROW_KEY && shown === madeId;
  const next = { shown, key: goesOn ? form.key : form.key + 1 };
  setForm(next);
  return next.key;
}
