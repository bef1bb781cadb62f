import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createInlineFormStore, type InlineForm } from './inline-form-store';

/** `formOf` is taken once, so it must read nothing but its answer. */
export function useInlineForm<Answer, Form>(
  answer: Answer | undefined,
  formOf: (answer: Answer) => Form,
): InlineForm<Answer, Form> {
  const [store] = useState(() => createInlineFormStore({ formOf, first: answer }));
  useEffect(() => store.getState().fill(answer), [store, answer]);
  return useStore(store);
}
