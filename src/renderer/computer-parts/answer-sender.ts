import { failureOf } from '@velmora/core/http/request-failures';
import { createListeners } from '@velmora/core/async/listeners';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import type { Timers } from '@velmora/core/time/timers';

/** With the waits between them, this takes about a day. The site never waits longer for an answer. */
const MOST_TRIES = 3000;
/** The site no longer needs the answer, because the request is over. */
const NO_LONGER_NEEDED = [403, 404, 409, 410];
/** This build is too old for the site. After an update, the answer can be sent. */
const TOO_OLD = 426;
/** The site does not accept an answer with this content. */
const CONTENT_REFUSED = [400, 413, 422];

/** Whether sending it again, even from a later page, would fail too. */
export const isRefusedForGood = (error: unknown) =>
  [...NO_LONGER_NEEDED, ...CONTENT_REFUSED].includes(failureOf(error)?.status ?? 0);

/** Sent if the result itself cannot be sent, whether or not the request was successful. */
export const RESULT_NOT_SENT: RequestAnswer = {
  outcome: 'failed',
  result: { message: '這個動作的結果無法送達，不確定是否已經完成。請先確認目前的狀態，不要直接重做。' },
};

/**
 * Without an answer, the agent assumes that finished work was not done, and does it again. The site ignores a second
 * answer.
 */
export function createAnswerSender(timers: Pick<Timers, 'after'>) {
  const sendNowRequests = createListeners();
  let isStopped = false;

  const pause = (ms: number) =>
    new Promise<void>((resolve) => {
      const goOn = () => {
        cancelTimer();
        stopListening();
        resolve();
      };
      const cancelTimer = timers.after(ms, goOn);
      const stopListening = sendNowRequests.on(goOn);
    });

  return {
    /** Sends an answer repeatedly until the site has accepted it. Rejects if it gives up before that. */
    async send(post: (answer: RequestAnswer) => Promise<unknown>, answer: RequestAnswer): Promise<void> {
      let sent = answer;
      for (let failures = 1; ; failures += 1) {
        try {
          await post(sent);
          return;
        } catch (error) {
          const status = failureOf(error)?.status ?? 0;
          const isContentRefused = CONTENT_REFUSED.includes(status);
          const isOver =
            [...NO_LONGER_NEEDED, TOO_OLD].includes(status) || (isContentRefused && sent === RESULT_NOT_SENT);
          if (isOver || isStopped || failures === MOST_TRIES) throw error;
          if (isContentRefused) sent = RESULT_NOT_SENT;
        }
        if (!isStopped) await pause(doublingWaitMs(failures));
      }
    },
    /** Must be called when the site can be reached again. Waiting answers are then sent at once. */
    sendNow: sendNowRequests.tell,
    /** Must be called when the sign-in has ended. Waiting answers are sent one last time. */
    stop(): void {
      isStopped = true;
      sendNowRequests.tell();
    },
  };
}
