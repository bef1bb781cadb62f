import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { useLeaveQuestion } from '@velmora/shell/frame/leave-question/use-leave-question';
import { useCallback } from 'react';

/**
 * Asks before a step back, a move to another app or a closing window takes along what was changed in a form, such as
 * that of a dialog. `ownPath` is the address that opens it, if it has one: its other tabs lose nothing.
 */
export function useBoxLeaveQuestion(hasUnsaved: boolean, ownPath: string | null = null): void {
  const losesWork = useCallback((to: string) => to.split(/[?#]/, 1)[0] !== ownPath, [ownPath]);
  useLeaveQuestion({ hasUnsaved, question: UNSAVED_BOX_QUESTION, losesWork });
}
