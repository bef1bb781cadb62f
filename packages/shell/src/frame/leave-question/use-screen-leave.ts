import { holdsUnsavedDesign } from '@velmora/core/media-editor/image-editor-draft';
import { maySignOut } from '@velmora/core/web/leave/may-sign-out';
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

/** Returns the functions with which the shell asks whether the current app may be left. */
export function useScreenLeave(): ScreenLeave {
  const askToConfirm = useAskToConfirm();
  const memory = useOptionalLocalMemory();
  const [popDecider] = useState(() => leaveQuestionPopDecider(pageUnsavedWork, askToConfirm));
  // The image editor keeps unsaved changes on the device. They survive when the window is closed, but a sign-out
  // deletes them. So the person is asked then, even if the editor is not open.
  useUnsavedWork({
    questionBefore: (leave) =>
      leave === 'sign-out' && memory && holdsUnsavedDesign(memory) ? SIGN_OUT_WITH_UNSENT_EDITS : null,
  });
  return {
    mayMove: async (to) => pageUnsavedWork.mayLeave({ to }, askToConfirm),
    popDecider,
    maySignOut: () => maySignOut(askToConfirm),
  };
}
