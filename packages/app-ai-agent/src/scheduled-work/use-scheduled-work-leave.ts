import { SCHEDULED_WORK_LEAVE_QUESTION } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';

export interface ScheduledWorkLeave {
  /** If there are no unsaved changes, `move` is called at once, within the same event. */
  afterAsking(to: string, move: () => void): void;
  mayLeave(to: string): boolean | Promise<boolean>;
}

export function useScheduledWorkLeave(): ScheduledWorkLeave {
  const mayLeave = useMayLeave();
  return {
    afterAsking(to, move) {
      const answer = mayLeave(to);
      if (answer === true) move();
      else void answer.then((yes) => yes && move());
    },
    mayLeave,
  };
}

export interface UnsavedScheduledWork {
  changed: boolean;
  /** The address of the form. Opening it again loses nothing, so it needs no question. */
  path: string | null;
  /** Returns the unsaved text, which is offered for copying if the work was deleted elsewhere. */
  typedWords(): string;
}

/** Asks before the person leaves the form with unsaved changes. */
export function useUnsavedScheduledWork({ changed, path, typedWords }: UnsavedScheduledWork): void {
  useUnsavedForm({
    hasUnsaved: changed,
    question: SCHEDULED_WORK_LEAVE_QUESTION,
    losesWork: (to) => to !== path,
    words: typedWords,
  });
}
