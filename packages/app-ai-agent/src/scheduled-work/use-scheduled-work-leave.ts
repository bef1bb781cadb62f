import { SCHEDULED_WORK_LEAVE_QUESTION } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';

export interface ScheduledWorkLeave {
  /** If there are no unsaved changes, `move` is called at once, within the same event. */
  afterAsking(to: string, move: () => void): void;
  mayLeave(to: string): boolean | Promise<boolean>;
}

/** Asks before `shownPath` is left while its form has unsaved changes. */
export function useScheduledWorkLeave(changed: boolean, shownPath: string | null): ScheduledWorkLeave {
  const mayLeave = useMayLeave();
  useUnsavedForm({
    hasUnsaved: changed,
    question: SCHEDULED_WORK_LEAVE_QUESTION,
    losesWork: (to) => to !== shownPath,
  });

  return {
    afterAsking(to, move) {
      const answer = mayLeave(to);
      if (answer === true) move();
      else void answer.then((yes) => yes && move());
    },
    mayLeave,
  };
}
