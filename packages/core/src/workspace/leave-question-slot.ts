import type { LeaveQuestion } from './leave-question';

/** The one leave question that the page asks. */
export interface LeaveQuestionSlot {
  /**
   * Goes before the questions held already, such as that of the screen under a dialog, unless only they have unsaved
   * work. Returns the function that removes the question again.
   */
  hold(leaveQuestion: LeaveQuestion): () => void;
  current(): LeaveQuestion | null;
  /** Lets the page unload without a warning, until the returned function is called. */
  letUnloadGo(): () => void;
  unloadIsLetGo(): boolean;
}

export function createLeaveQuestionSlot(): LeaveQuestionSlot {
  let held: LeaveQuestion[] = [];
  const letGo = new Set<symbol>();

  return {
    hold(leaveQuestion) {
      held = [...held, leaveQuestion];
      return () => {
        held = held.filter((each) => each !== leaveQuestion);
      };
    },
    current: () => held.findLast(({ hasUnsaved }) => hasUnsaved) ?? held.at(-1) ?? null,
    letUnloadGo() {
      const hold = Symbol('unload');
      letGo.add(hold);
      return () => void letGo.delete(hold);
    },
    unloadIsLetGo: () => letGo.size > 0,
  };
}
