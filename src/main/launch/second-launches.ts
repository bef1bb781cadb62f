import type { Off } from '../desktop-shell/desktop-shell';

/** Handles later starts of the program, which do not open a second copy. */
export interface SecondLaunches {
  /** Runs `work`. If the program is started again meanwhile, that is handled after `work` has settled. */
  holdWhile<Answer>(work: () => Promise<Answer>): Promise<Answer>;
}

export function createSecondLaunches(
  onLaterStart: (listener: () => void) => Off,
  handleLaterStart: () => void,
): SecondLaunches {
  let holds = 0;
  let isLaterStartWaiting = false;

  const answer = () => {
    if (holds > 0 || !isLaterStartWaiting) return;
    isLaterStartWaiting = false;
    handleLaterStart();
  };
  onLaterStart(() => {
    isLaterStartWaiting = true;
    answer();
  });

  return {
    async holdWhile(work) {
      holds++;
      try {
        return await work();
      } finally {
        holds--;
        answer();
      }
    },
  };
}
