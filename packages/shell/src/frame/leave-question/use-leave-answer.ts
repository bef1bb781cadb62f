import { confirmLeave, type LeaveQuestion } from '@velmora/core/workspace/leave-question';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useState } from 'react';

export interface LeaveAnswer {
  /** Asks the person when the move would lose work. The same function for as long as the screen is drawn. */
  mayLeave(to: string): Promise<boolean>;
}

/**
 * For the moves that a screen makes by itself: call `mayLeave` in the event handler, before the move. Never call it
 * because the address has changed: whoever changed it has asked already.
 */
export function useLeaveAnswer(leaveQuestion: LeaveQuestion): LeaveAnswer {
  const latest = useLatest({ leaveQuestion, askToConfirm: useAskToConfirm() });
  const [answer] = useState<LeaveAnswer>(() => ({
    mayLeave(to) {
      const { leaveQuestion: asked, askToConfirm } = latest.read();
      return confirmLeave(asked, to, askToConfirm);
    },
  }));
  return answer;
}
