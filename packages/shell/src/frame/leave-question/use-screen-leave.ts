import { holdsUnsavedDesign } from '@velmora/core/media-editor/image-editor-draft';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { SIGN_OUT_WITH_UNSENT_EDITS } from '@velmora/core/workspace/unsaved-work';
import { useAskToConfirm, useOptionalLocalMemory } from '@velmora/hooks/platform/platform-context';
import { useUnsavedWork } from '@velmora/hooks/shared/use-unsaved-work';
import { useState } from 'react';
import { leaveQuestionPopDecider, type PopDecider } from './leave-question-pop-decider';

export interface ScreenLeave {
  mayMove(to: string): Promise<boolean>;
  popDecider: PopDecider;
  maySignOut(): Promise<boolean>;
}

/** The shell's rules of leaving the app on screen. */
export function useScreenLeave(): ScreenLeave {
  const askToConfirm = useAskToConfirm();
  const memory = useOptionalLocalMemory();
  const [popDecider] = useState(() => leaveQuestionPopDecider(pageUnsavedWork, askToConfirm));
  // The image editor's draft outlives the window, but not the sign-out, also while the editor is closed.
  useUnsavedWork({
    questionBefore: (leave) =>
      leave === 'sign-out' && memory && holdsUnsavedDesign(memory) ? SIGN_OUT_WITH_UNSENT_EDITS : null,
  });
  return {
    mayMove: async (to) => pageUnsavedWork.mayLeave({ to }, askToConfirm),
    popDecider,
    maySignOut: async () => pageUnsavedWork.mayLeave('sign-out', askToConfirm),
  };
}
