import type { Off } from '../desktop-shell/desktop-shell';

/** Later starts of the program, which open no second copy. */
export interface SecondLaunches {
  /** Runs `work`; a later start heard meanwhile is answered once it has settled. */
  holdWhile<Answer>(work: () => Promise<Answer>): Promise<Answer>;
}

export function createSecondLaunches(
  onLaterStart: (listener: () => void) => Off,
  answerOne: () => void,
): SecondLaunches {
  let holds = 0;
  let heard = false;

  const answer = () => {
    if (holds > 0 || !heard) return;
    heard = false;
    answerOne();
  };
  onLaterStart(() => {
    heard = true;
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
