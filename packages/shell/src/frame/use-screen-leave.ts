/*
 * Keeps one slot for leave questions per mounted component and builds the checks for a move, a
 * history pop and a sign-out on it. The move and sign-out checks read the slot when they are
 * called, so a question set after the last draw still counts.
 */
import { confirmLeave, confirmSignOut } from '@velmora/core/workspace/leave-question';
import { createLeaveQuestionSlot, type LeaveQuestionSlot } from '@velmora/core/workspace/leave-question-slot';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { leaveQuestionPopDecider, type PopDecider } from './leave-question-pop-decider';

export interface ScreenLeave {
  leaveQuestions: LeaveQuestionSlot;
  mayMove(to: string): Promise<boolean>;
  popDecider: PopDecider;
  maySignOut(): Promise<boolean>;
}

/** The shell's rules of leaving the app on screen. */
export function useScreenLeave(): ScreenLeave {
  const askToConfirm = useAskToConfirm();
  // Held in state so that later draws keep the same slot and decider.
  const [rules] = useState(() => {
    const leaveQuestions = createLeaveQuestionSlot();
    return { leaveQuestions, popDecider: leaveQuestionPopDecider(leaveQuestions, askToConfirm) };
  });
  return {
    ...rules,
    mayMove: (to) => confirmLeave(rules.leaveQuestions.current(), to, askToConfirm),
    maySignOut: () => confirmSignOut(rules.leaveQuestions.current(), askToConfirm),
  };
}
