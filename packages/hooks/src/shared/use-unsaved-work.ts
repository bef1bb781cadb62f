import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { UnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { useEffect, useLayoutEffect } from 'react';
import { useAppLeaving } from './app-leaving-context';
import { useLatest } from './use-latest';

/** Has every leave ask for the work of this component, for as long as it is drawn. */
export function useUnsavedWork(work: UnsavedWork): void {
  const latest = useLatest(work);
  // An app on its way out may not hold back the next move.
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
  /** A function is asked at the moment of the leave. */
  hasUnsaved: boolean | (() => boolean);
  question?: string;
  /** Whether a move to `to` takes the form off the screen. Without it every move does. */
  losesWork?(to: string): boolean;
  /** The words to offer for copying if the form goes without a question, as when a colleague deletes the thing. */
  words?(): string;
}

/** The same for a form that knows whether it holds changes. */
export function useUnsavedForm({
  hasUnsaved,
  question = UNSAVED_BOX_QUESTION,
  losesWork = () => true,
  words = () => '',
}: UnsavedForm): void {
  const isUnsaved = () => (typeof hasUnsaved === 'function' ? hasUnsaved() : hasUnsaved);
  useUnsavedWork({
    questionBefore: (leave) =>
      isUnsaved() && (typeof leave === 'string' || losesWork(leave.to)) ? question : null,
  });

  const latest = useLatest({ isLeaving: useAppLeaving(), lost: () => (isUnsaved() ? words() : '') });
  // Before the effects below take back what they reported.
  useLayoutEffect(
    () => () => {
      const { isLeaving, lost } = latest.read();
      if (!isLeaving) pageUnsavedWork.formGone(lost());
    },
    [latest],
  );
}
