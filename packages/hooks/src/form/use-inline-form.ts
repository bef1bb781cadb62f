import { textsIn } from '@velmora/core/form/texts-in';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useUnsavedForm } from '../shared/use-unsaved-work';
import { createInlineFormStore, type InlineForm } from './inline-form-store';

/**
 * While the form has unsaved text, the person is asked before leaving. Later changes of `formOf` are ignored, so it
 * must only use its argument.
 */
export function useInlineForm<Answer, Form>(
  answer: Answer | undefined,
  formOf: (answer: Answer) => Form,
): InlineForm<Answer, Form> {
  const [store] = useState(() => createInlineFormStore({ formOf, first: answer }));
  useEffect(() => store.getState().fill(answer), [store, answer]);
  useUnsavedForm({
    hasUnsaved: () => store.getState().unsaved,
    words: () => textsIn(store.getState().form),
  });
  return useStore(store);
}
