import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createFormsUnsaved, type FormsUnsaved, type MoveRule } from './forms-unsaved';

/**
 * Which forms of a screen have unsaved changes. `page` is the address on screen; `movesLoseWork` is the rule of
 * the first draw. A screen asks before its own moves with `askBeforeMove(to, mayLeave)`, whose second part is
 * what `useLeaveQuestion` answers.
 */
export function useFormsUnsaved(
  page: string,
  movesLoseWork: MoveRule,
): { hasUnsaved: boolean } & Pick<FormsUnsaved, 'losesWork' | 'reportUnsaved' | 'askBeforeMove'> {
  const [{ store, show, losesWork, reportUnsaved, askBeforeMove }] = useState(() =>
    createFormsUnsaved(page, movesLoseWork),
  );
  // The forms below report in their effects, which come after every layout effect.
  useLayoutEffect(() => show(page), [show, page]);
  return {
    hasUnsaved: useStore(store, (state) => state.hasUnsaved),
    losesWork,
    reportUnsaved,
    askBeforeMove,
  };
}
