import type { LeaveQuestion } from '@velmora/core/workspace/leave-question';
import { useContext, useEffect } from 'react';
import { useAppLeaving } from '../../services/app-leaving-context';
import { LeaveQuestionContext } from './leave-question-context';
import { useLeaveAnswer, type LeaveAnswer } from './use-leave-answer';

/** States a screen's question before its unsaved work is lost: to the shell, and to whoever closes the page. */
export function useLeaveQuestion(leaveQuestion: LeaveQuestion): LeaveAnswer {
  const { hasUnsaved, question, losesWork } = leaveQuestion;
  const slot = useContext(LeaveQuestionContext);
  // An app on its way out may not hold back the next move.
  const isLeaving = useAppLeaving();

  useEffect(() => {
    if (slot && !isLeaving) return slot.hold({ hasUnsaved, question, losesWork });
  }, [slot, isLeaving, hasUnsaved, question, losesWork]);

  useEffect(() => {
    if (!hasUnsaved || isLeaving) return;
    const refuse = (event: BeforeUnloadEvent) => {
      if (!slot?.unloadIsLetGo()) event.preventDefault();
    };
    window.addEventListener('beforeunload', refuse);
    return () => window.removeEventListener('beforeunload', refuse);
  }, [slot, isLeaving, hasUnsaved]);

  return useLeaveAnswer(leaveQuestion);
}
