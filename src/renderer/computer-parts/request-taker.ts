import { isRecord } from '@velmora/core/value/is-record';
import type { ConversationWork } from '@velmora/core/platform/platform-interfaces';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { type PrivateChannel, SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';
import type { Timers } from '@velmora/core/time/timers';
import type { RequestCalls } from '@velmora/core/work-folder/computer-requests';
import { personalChannelName } from '@velmora/core/workspace/personal-channel';
import type { RequestRunner, VelmoraDesktop } from '../../shared/velmora-desktop';
import { createAnswerSender, isRefusedForGood, RESULT_NOT_SENT } from './answer-sender';
import type { Companion } from './companion';
import type { ComputerReport } from './computer-report';
import type { KeptAnswers } from './kept-answers';
import { type LastUsedWork, whileLastUsed } from './while-last-used';

export interface RequestTakerParts {
  computer: VelmoraDesktop['computer'];
  programWindows: LastUsedWork['programWindows'];
  report: Pick<ComputerReport, 'onReported'>;
  calls: RequestCalls;
  runner: RequestRunner;
  /** Calls the listener with the work of each conversation that is stopped. */
  onWorkStopped(listener: (work: ConversationWork) => void): () => void;
  /** Calls the listener before the person is signed out, and waits a moment for its promise. */
  beforeSignOut(listener: () => Promise<unknown>): () => void;
  /** Printed at the beginning of each line in the console. */
  label: string;
  timers: Pick<Timers, 'after'>;
  kept: KeptAnswers;
  isSignedIn(): boolean;
  /** The page's window, whose events tell when the page is closed. */
  page: Pick<EventTarget, 'addEventListener' | 'removeEventListener'>;
}

/** The main process's answer to a request whose page is gone. */
const CANCELLED: RequestAnswer = { outcome: 'failed', reason: 'cancelled' };
const CANCEL_EVENT = /cancel|abort|stop/i;
/** While a page is closed, the browser lets it send 64 KB, and a character takes up to three bytes. */
const MOST_LAST_LETTERS = 16_000;

/**
 * Passes the site's signed requests to the main process, and sends the answers back. It does not check requests, and
 * never repeats one: the main process checks each of them, and the site lets a lost one expire.
 */
export function requestTakerCompanion(parts: RequestTakerParts): Companion {
  const { computer, programWindows, report, calls, runner, label, timers, page, kept } = parts;
  const warn = (line: string, ...details: unknown[]) => console.warn(`[${label}] ${line}`, ...details);

  return ({ socket, http, startUp }) => {
    const handled = new Set<string>();
    /** Each request that has not ended, with its answer as soon as there is one. */
    const underWay = new Map<string, RequestAnswer | null>();
    const answers = createAnswerSender(timers);
    let isWorking = false;
    let channel: PrivateChannel | null = null;

    function catchUpWithSite(): void {
      answers.sendNow();
      void readWaiting();
    }

    async function readWaiting(): Promise<void> {
      if (!isWorking) return;
      try {
        const { key } = await computer.describe();
        for (const id of await calls.waiting(http, key)) {
          if (isWorking && !handled.has(id)) void carryOut(id);
        }
      } catch (error) {
        warn('the waiting requests were not read', error);
      }
    }

    async function carryOut(id: string): Promise<void> {
      handled.add(id);
      underWay.set(id, null);
      const stopped: ConversationWork[] = [];
      const stopListening = parts.onWorkStopped((work) => void stopped.push(work));
      try {
        const signed = await calls.take(http, id).finally(stopListening);
        // The sign-out has ended the work of the agent, and nothing may begin after that.
        if (signed !== null && parts.isSignedIn()) {
          const carriedOut = runner.carryOut(signed);
          // The site may have sent the request just before it learned of the stop.
          for (const work of stopped)
            runner.stopWork(work).catch((error: unknown) => warn('a stop was not passed on', id, error));
          const answer = await carriedOut;
          if (answer) await sendAnswer(id, answer);
        }
      } catch (error) {
        warn('a request was not carried out', id, error);
      }
      underWay.delete(id);
      stopListeningIfIdle();
    }

    async function sendAnswer(id: string, answer: RequestAnswer): Promise<void> {
      underWay.set(id, answer);
      kept.keep(id, lastAnswerOf(answer));
      try {
        await answers.send((sent) => calls.answer(http, id, sent), answer);
        kept.forget(id);
      } catch (error) {
        if (isRefusedForGood(error)) kept.forget(id);
        throw error;
      }
    }

    /** Sends the answers that an earlier page has stored, because it crashed or was closed without a connection. */
    function sendKeptAnswers(): void {
      for (const [id, answer] of kept.all()) {
        if (underWay.has(id)) continue;
        sendAnswer(id, answer)
          .catch((error: unknown) => warn('a kept answer was not sent', id, error))
          .finally(() => {
            underWay.delete(id);
            stopListeningIfIdle();
          });
      }
    }

    /**
     * When the page is reloaded or closed, the main process stops the page's requests, but its answers no longer
     * reach the page. After a sign-out, the site accepts none. So the page answers them itself. Without an answer, the
     * agent would wait until the request expires.
     */
    const answerBeforeTheEnd = () =>
      Promise.all(
        [...underWay].map(([id, answer]) => {
          // A request that is still being taken would otherwise begin before the sign-out has ended.
          if (answer === null) stop(id);
          const last = lastAnswerOf(answer);
          kept.keep(id, last);
          return calls
            .answer(http, id, last, { keepalive: true })
            .catch((error: unknown) => warn('a request was not answered', id, error));
        }),
      );
    const answerBeforeThePageGoes = () => void answerBeforeTheEnd();

    /**
     * The site names these events as it likes. So any event with this computer's key may be about a new request, but only
     * one that says so stops a request.
     */
    function onEvent(body: unknown, event: string): void {
      if (!isRecord(body)) return;
      if (CANCEL_EVENT.test(event)) {
        for (const id of underWay.keys()) if (Object.values(body).includes(id)) stop(id);
      }
      if (!('computer_key' in body)) return;
      computer.describe().then(
        ({ key }) => {
          if (body.computer_key === key) void readWaiting();
        },
        (error: unknown) => warn('the computer did not answer', error),
      );
    }

    function stop(id: string): void {
      runner.cancel(id).catch((error: unknown) => warn('a request was not cancelled', id, error));
    }

    // Only the window that took a request passes its cancel on. So it listens until its last request has ended, even
    // if the person now uses another window.
    const isIdle = () => !isWorking && underWay.size === 0;

    async function listen(): Promise<void> {
      try {
        const opened = await socket.ready();
        if (channel || isIdle()) return;
        channel = opened.join(personalChannelName(startUp.currentUser.id));
        channel.listenToAll(onEvent).listen(SUBSCRIBED_EVENT, catchUpWithSite);
      } catch (error) {
        return warn('the live connection did not open', error);
      }
      // The channel may already be subscribed, and a request may have arrived since the first read.
      await readWaiting();
    }

    /** The channel itself stays subscribed, because unsubscribing it would also remove the page's other listeners. */
    function stopListeningIfIdle(): void {
      if (!isIdle()) return;
      channel?.stopListeningToAll(onEvent).stopListening(SUBSCRIBED_EVENT, catchUpWithSite);
      channel = null;
    }

    page.addEventListener('pagehide', answerBeforeThePageGoes);
    const stopListeningToSignOut = parts.beforeSignOut(() => {
      stopFollowing();
      return answerBeforeTheEnd();
    });
    const stopListeningToReports = report.onReported(catchUpWithSite);
    const stopFollowing = whileLastUsed({
      programWindows,
      start() {
        isWorking = true;
        sendKeptAnswers();
        void readWaiting();
        void listen();
        return () => {
          isWorking = false;
          stopListeningIfIdle();
        };
      },
      onFailure: (error) => warn('the window did not answer', error),
    });

    return () => {
      page.removeEventListener('pagehide', answerBeforeThePageGoes);
      stopListeningToSignOut();
      stopListeningToReports();
      stopFollowing();
      answers.stop();
    };
  };
}

function lastAnswerOf(answer: RequestAnswer | null): RequestAnswer {
  if (answer === null) return CANCELLED;
  return JSON.stringify(answer).length > MOST_LAST_LETTERS ? RESULT_NOT_SENT : answer;
}
