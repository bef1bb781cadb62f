import { useCallback } from 'react';

import { SCHEDULED_WORK_LEAVE_QUESTION } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { useLeaveQuestion } from '@velmora/shell/frame/leave-question/use-leave-question';

export interface ScheduledWorkLeave {
  /** Without unsaved changes, `move` runs within the same event. */
  afterAsking(to: string, move: () => void): void;
  mayLeave(to: string): boolean | Promise<boolean>;
}

/** Asks before any move away from `shownPath` while its form holds changes. */
export function useScheduledWorkLeave(changed: boolean, shownPath: string | null): ScheduledWorkLeave {
  const losesWork = useCallback((to: string) => to !== shownPath, [shownPath]);
  const answer = useLeaveQuestion({
    hasUnsaved: changed,
    question: SCHEDULED_WORK_LEAVE_QUESTION,
    losesWork,
  });

  return {
    afterAsking(to, move) {
      if (changed) void answer.mayLeave(to).then((yes) => yes && move());
      else move();
    },
    mayLeave: (to) => !changed || answer.mayLeave(to),
  };
}
