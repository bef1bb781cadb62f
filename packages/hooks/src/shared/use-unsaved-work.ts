import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { ifTypingIsCutOff } from '@velmora/core/web/keyboard/current-typing';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { UnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { useEffect, useLayoutEffect } from 'react';
import { useAppLeaving } from './app-leaving-context';
import { useLatest } from './use-latest';

/** While the component is mounted, the person is asked before its unsaved work would be lost. */
export function useUnsavedWork(work: UnsavedWork): void {
  const latest = useLatest(work);
  // An app that the person is leaving must not ask about the next navigation.
  const isLeaving = useAppLeaving();
  useEffect(() => {
    if (isLeaving) return;
    return pageUnsavedWork.hold({
      questionBefore: (leave) => latest.read().questionBefore(leave),
      store: (leave) => latest.read().store?.(leave),
    });
  }, [latest, isLeaving]);
}

export interface UnsavedForm {
  /** A function is called when the person is about to leave. */
  hasUnsaved: boolean | (() => boolean);
  question?: string;
  /** Whether the form is closed by navigating to `to`. If missing, every navigation closes it. */
  losesWork?(to: string): boolean;
  /**
   * Returns the text that is offered for copying if the form disappears without a question, for example because a
   * colleague has deleted the item. Without it, this is the text of the box in which the person is typing. Return '' if
   * that text is saved.
   */
  words?(): string;
}

/** While a form with unsaved changes is mounted, the person is asked before leaving it. */
export function useUnsavedForm({
  hasUnsaved,
  question = UNSAVED_BOX_QUESTION,
  losesWork = () => true,
  words,
}: UnsavedForm): void {
  const isUnsaved = () => (typeof hasUnsaved === 'function' ? hasUnsaved() : hasUnsaved);
  useUnsavedWork({
    questionBefore: (leave) =>
      isUnsaved() && (typeof leave === 'string' || losesWork(leave.to)) ? question : null,
  });

  const latest = useLatest({ isLeaving: useAppLeaving(), isUnsaved, words });
  // A layout effect, because on removal it runs before the normal effects are cleaned up, which may clear the text.
  useLayoutEffect(
    () => () => {
      const form = latest.read();
      if (!form.isUnsaved()) return;
      const text = form.words?.();
      if (text === '') return;
      const isOffered = text !== undefined && !form.isLeaving && pageUnsavedWork.offerLostText(text);
      // The person may have agreed to leave, and typed more before the next screen was there.
      ifTypingIsCutOff((typed) => isOffered || pageUnsavedWork.offerTypedText(text ?? typed));
    },
    [latest],
  );
}
