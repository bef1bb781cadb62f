import { SCHEDULED_WORK_LEAVE_QUESTION } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';

export interface ScheduledWorkLeave {
  /** Without unsaved changes, `move` runs within the same event. */
  afterAsking(to: string, move: () => void): void;
  mayLeave(to: string): boolean | Promise<boolean>;
}

/** Asks before any move away from `shownPath` while its form holds changes. */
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
