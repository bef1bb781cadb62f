import { failureOf } from '@velmora/core/http/request-failures';
import { createListeners } from '@velmora/core/async/listeners';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import type { Timers } from '@velmora/core/time/timers';

export interface AnswerSender {
  /** Sends an answer until the site has taken it. Rejects when it never will. */
  send(post: (answer: RequestAnswer) => Promise<unknown>, answer: RequestAnswer): Promise<void>;
  /** The site can be reached again: what waits for its next try is sent at once. */
  hurry(): void;
  /** The sign-in has ended. What waits is tried once more. */
  stop(): void;
}

/** About a day. The site waits for no answer longer. */
const MOST_TRIES = 3000;
/** The request is over. */
const NOT_WANTED = [403, 404, 409, 410];
/** After an update, the site takes the answer. */
const TOO_OLD = 426;
/** The site does not take this answer as it is. */
const NOT_TAKEN_SO = [400, 413, 422];

/** Whether another try, also by a later page, would fare no better. */
export const isRefusedForGood = (error: unknown) =>
  [...NOT_WANTED, ...NOT_TAKEN_SO].includes(failureOf(error)?.status ?? 0);

/** For a result that cannot travel, whatever came of the request. */
export const RESULT_NOT_SENT: RequestAnswer = {
  outcome: 'failed',
  result: { message: '這個動作的結果無法送達，不確定是否已經完成。請先確認目前的狀態，不要直接重做。' },
};

/** Without its answer, the agent takes finished work for undone, and does it again. The site ignores a second answer. */
export function createAnswerSender(timers: Pick<Timers, 'after'>): AnswerSender {
  const hurried = createListeners();
  let isStopped = false;

  const pause = (ms: number) =>
    new Promise<void>((resolve) => {
      const goOn = () => {
        cancelTimer();
        stopHearing();
        resolve();
      };
      const cancelTimer = timers.after(ms, goOn);
      const stopHearing = hurried.on(goOn);
    });

  return {
    async send(post, answer) {
      let sent = answer;
      for (let failures = 1; ; failures += 1) {
        try {
          await post(sent);
          return;
        } catch (error) {
          const status = failureOf(error)?.status ?? 0;
          const isTooMuch = NOT_TAKEN_SO.includes(status);
          const isOver = [...NOT_WANTED, TOO_OLD].includes(status) || (isTooMuch && sent === RESULT_NOT_SENT);
          if (isOver || isStopped || failures === MOST_TRIES) throw error;
          if (isTooMuch) sent = RESULT_NOT_SENT;
        }
        if (!isStopped) await pause(doublingWaitMs(failures));
      }
    },
    hurry: hurried.tell,
    stop() {
      isStopped = true;
      hurried.tell();
    },
  };
}
