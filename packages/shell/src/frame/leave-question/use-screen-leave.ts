import { holdsUnsavedDesign } from '@velmora/core/media-editor/image-editor-draft';
import { holdsUnsentEdits, SIGN_OUT_WITH_UNSENT_EDITS } from '@velmora/core/web/document/unsent-edits';
import { confirmLeave, confirmSignOut } from '@velmora/core/workspace/leave-question';
import type { LeaveQuestionSlot } from '@velmora/core/workspace/leave-question-slot';
import { useAskToConfirm, useOptionalLocalMemory } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { leaveQuestionPopDecider, type PopDecider } from './leave-question-pop-decider';

export interface ScreenLeave {
  mayMove(to: string): Promise<boolean>;
  popDecider: PopDecider;
  maySignOut(): Promise<boolean>;
}

/** The shell's rules of leaving the app on screen. */
export function useScreenLeave(leaveQuestions: LeaveQuestionSlot): ScreenLeave {
  const askToConfirm = useAskToConfirm();
  const memory = useOptionalLocalMemory();
  const [popDecider] = useState(() => leaveQuestionPopDecider(leaveQuestions, askToConfirm));
  return {
    mayMove: (to) => confirmLeave(leaveQuestions.current(), to, askToConfirm),
    popDecider,
    maySignOut: async () =>
      (await confirmSignOut(leaveQuestions.current(), askToConfirm)) &&
      (!(holdsUnsentEdits(window) || (memory && holdsUnsavedDesign(memory))) ||
        askToConfirm.ask(SIGN_OUT_WITH_UNSENT_EDITS)),
  };
}
