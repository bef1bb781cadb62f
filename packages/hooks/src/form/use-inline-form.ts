import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useUnsavedForm } from '../shared/use-unsaved-work';
import { createInlineFormStore, type InlineForm } from './inline-form-store';
import { useSaveAfterLeave } from './use-save-after-leave';

/**
 * While the form has unsaved text, the person is asked before leaving, but not about text that is being saved. Later
 * changes of `formOf` are ignored, so it must only use its argument.
 */
export function useInlineForm<Answer, Form>(
  answer: Answer | undefined,
  formOf: (answer: Answer) => Form,
): InlineForm<Answer, Form> {
  const [store] = useState(() => createInlineFormStore({ formOf, first: answer }));
  useEffect(() => store.getState().fill(answer), [store, answer]);
  useUnsavedForm({
    hasUnsaved: () => store.getState().unsaved,
    words: () => store.getState().typedText(),
  });
  const saveAfterLeave = useSaveAfterLeave();
  const state = useStore(store);
  return {
    ...state,
    save(send) {
      const text = state.typedText();
      return state.save((form) => saveAfterLeave(send(form), text));
    },
  };
}
