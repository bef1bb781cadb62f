import type { LeaveQuestion } from './leave-question';

/** The one leave question that the page holds. */
export interface LeaveQuestionSlot {
  /** Takes the place of any other. Returns the function that removes the question again. */
  hold(leaveQuestion: LeaveQuestion): () => void;
  current(): LeaveQuestion | null;
  /** Lets the page unload without a warning, until the returned function is called. */
  letUnloadGo(): () => void;
  unloadIsLetGo(): boolean;
}

export function createLeaveQuestionSlot(): LeaveQuestionSlot {
  let held: LeaveQuestion | null = null;
  const letGo = new Set<symbol>();

  return {
    hold(leaveQuestion) {
      held = leaveQuestion;
      return () => {
        // A late release of an earlier question must not drop the newer one.
        if (held === leaveQuestion) held = null;
      };
    },
    current: () => held,
    letUnloadGo() {
      const hold = Symbol('unload');
      letGo.add(hold);
      return () => void letGo.delete(hold);
    },
    unloadIsLetGo: () => letGo.size > 0,
  };
}
