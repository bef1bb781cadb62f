import type { ConversationWork } from '@velmora/core/platform/platform-interfaces';
import type { RequestAnswer, SignedFields, SignedRequest } from '@velmora/core/platform/signed-request';
import type { Timers } from '@velmora/core/time/timers';
import type { Off, ShellPage } from '../desktop-shell/desktop-shell';
import type { CheckedRequest } from './check-signed-request';

/**
 * What the Folder Runner and the Browser Runner share: each request runs only once, and is stopped when it is no
 * longer needed.
 */
export interface SignedRequestRunner {
  /** Returns null for a request whose check failed or that ran before. The site then gets no answer. */
  carryOut(signed: SignedRequest, sender: AskingPage): Promise<RequestAnswer | null>;
  /** Stops the request, even if its check has not ended or it has not arrived yet. */
  cancel(requestId: string): void;
  /**
   * Stops the requests of a conversation, and those in its folder that name none. The person's page calls this, since
   * the site's cancel is lost while the live connection is down.
   */
  stopWork(work: ConversationWork): void;
  /** Stops every request that was handed in. Must be called when the person signs out. */
  cancelAll(): void;
}

export type AskingPage = Pick<
  ShellPage,
  'isDestroyed' | 'onNavigationStarted' | 'onProcessGone' | 'onDestroyed'
>;

export type RequestCheck<Request> = (
  signed: SignedRequest,
  ranIds: ReadonlySet<string>,
) => Promise<CheckedRequest<Request>>;

export interface SignedRequestRunnerParts<Request> {
  /** The runner's name in the log. */
  readonly name: string;
  readonly check: RequestCheck<Request>;
  isOf(request: Request, work: ConversationWork): boolean;
  /**
   * Carries out a request that has passed its check. The signal is aborted when the request expires, when the site
   * cancels it and when the page that asked is gone. If it is aborted already, nothing may be started.
   */
  run(request: Request, signal: AbortSignal): Promise<RequestAnswer>;
  readonly timers: Pick<Timers, 'after' | 'now'>;
}

/** A request that has not ended. */
interface HandedIn<Request> {
  readonly stop: AbortController;
  /** Null until it has passed its check. Before that, it is unknown to which conversation it belongs. */
  request: Request | null;
  /** The work that was stopped during the check. */
  readonly stoppedWork: ConversationWork[];
}

/**
 * Timers stop while the computer sleeps, so the time is checked repeatedly. Otherwise, a request could continue hours
 * after its expiry.
 */
const CHECK_EVERY_MS = 5_000;

export function createSignedRequestRunner<Request extends SignedFields>(
  parts: SignedRequestRunnerParts<Request>,
): SignedRequestRunner {
  const { name, check, isOf, timers } = parts;
  const ranIds = new Set<string>();
  const cancelledEarly = new Set<string>();
  const running = new Map<string, AbortController>();
  const handedIn = new Set<HandedIn<Request>>();
  const stopWithPage = createPageFollower();

  function notRun(reason: string): null {
    console.warn(`[${name}] a request was not run`, reason);
    return null;
  }

  async function runOnce(
    request: Request,
    msLeft: number,
    stop: AbortController,
  ): Promise<RequestAnswer | null> {
    // If a request arrives twice at the same time, both can pass their checks.
    if (ranIds.has(request.id)) return notRun('ran_before');
    ranIds.add(request.id);

    if (cancelledEarly.delete(request.id)) stop.abort();
    const endsAt = timers.now() + msLeft;
    let clearTimer = () => {};
    const look = () => {
      const left = endsAt - timers.now();
      if (left <= 0) stop.abort();
      else clearTimer = timers.after(Math.min(left, CHECK_EVERY_MS), look);
    };
    look();
    running.set(request.id, stop);
    try {
      return withWholeCharacters(await parts.run(request, stop.signal));
    } finally {
      clearTimer();
      running.delete(request.id);
    }
  }

  return {
    async carryOut(signed, sender) {
      const stop = new AbortController();
      const handed: HandedIn<Request> = { stop, request: null, stoppedWork: [] };
      handedIn.add(handed);
      // The check may read the site's key over the network, and the page may be closed meanwhile.
      const stopFollowing = stopWithPage(sender, stop);
      try {
        const checked = await check(signed, ranIds);
        if (!checked.ok) return notRun(checked.reason);
        const { request, msLeft } = checked;
        handed.request = request;
        if (handed.stoppedWork.some((work) => isOf(request, work))) stop.abort();
        return await runOnce(request, msLeft, stop);
      } finally {
        handedIn.delete(handed);
        stopFollowing();
      }
    },
    cancel(requestId) {
      if (ranIds.has(requestId)) running.get(requestId)?.abort();
      else cancelledEarly.add(requestId);
    },
    stopWork(work) {
      for (const { stop, request, stoppedWork } of handedIn) {
        if (!request) stoppedWork.push(work);
        else if (isOf(request, work)) stop.abort();
      }
    },
    cancelAll: () => handedIn.forEach(({ stop }) => stop.abort()),
  };
}

/**
 * Replaces each half of a character, such as of an emoji that a web page has cut. A strict parser on the site would refuse
 * the whole answer, and the agent would not know what was done.
 */
const withWholeCharacters = (answer: RequestAnswer) =>
  JSON.parse(JSON.stringify(answer), (_, value: unknown) =>
    typeof value === 'string' ? value.toWellFormed() : value,
  ) as RequestAnswer;

/**
 * Stops a request when its page loads another document or is closed. Each page has only one listener for all its
 * requests.
 */
function createPageFollower(): (page: AskingPage, stop: AbortController) => Off {
  const stopsByPage = new WeakMap<AskingPage, Set<AbortController>>();

  function follow(page: AskingPage): Set<AbortController> {
    const stops = new Set<AbortController>();
    const stopAll = () => stops.forEach((stop) => stop.abort());
    page.onNavigationStarted(({ sameDocument }) => {
      if (!sameDocument) stopAll();
    });
    page.onProcessGone(stopAll);
    page.onDestroyed(stopAll);
    stopsByPage.set(page, stops);
    return stops;
  }

  return (page, stop) => {
    if (page.isDestroyed()) {
      stop.abort();
      return () => {};
    }
    const stops = stopsByPage.get(page) ?? follow(page);
    stops.add(stop);
    return () => void stops.delete(stop);
  };
}
