import type { RequestAnswer, SignedFields, SignedRequest } from '@velmora/core/platform/signed-request';
import type { Timers } from '@velmora/core/time/timers';
import type { Off, ShellPage } from '../desktop-shell/desktop-shell';
import type { CheckedRequest } from './check-signed-request';

/** What the Folder Runner and the Browser Runner share: a request runs once, and only for as long as it is wanted. */
export interface SignedRequestRunner {
  /** Returns null for a request whose check failed or that ran before: the site then gets no answer. */
  carryOut(signed: SignedRequest, sender: AskingPage): Promise<RequestAnswer | null>;
  /** Stops the request, also when its check has not ended or it has not been handed in yet. */
  cancel(requestId: string): void;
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
  /**
   * Carries out a request that passed its check. The signal fires at the expiry, at the site's cancel and when the
   * asking page goes. It may have fired already, and then nothing must be started.
   */
  run(request: Request, signal: AbortSignal): Promise<RequestAnswer>;
  readonly timers: Pick<Timers, 'after' | 'now'>;
}

/** Timers stand still while the computer sleeps, and a request must not go on hours after its end. */
const LOOK_EVERY_MS = 5_000;

export function createSignedRequestRunner<Request extends SignedFields>(
  parts: SignedRequestRunnerParts<Request>,
): SignedRequestRunner {
  const { name, check, timers } = parts;
  const ranIds = new Set<string>();
  const cancelledEarly = new Set<string>();
  const running = new Map<string, AbortController>();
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
    // Two hand-ins of one request can pass their checks side by side.
    if (ranIds.has(request.id)) return notRun('ran_before');
    ranIds.add(request.id);

    if (cancelledEarly.delete(request.id)) stop.abort();
    const endsAt = timers.now() + msLeft;
    let clearTimer = () => {};
    const look = () => {
      const left = endsAt - timers.now();
      if (left <= 0) stop.abort();
      else clearTimer = timers.after(Math.min(left, LOOK_EVERY_MS), look);
    };
    look();
    running.set(request.id, stop);
    try {
      return await parts.run(request, stop.signal);
    } finally {
      clearTimer();
      running.delete(request.id);
    }
  }

  return {
    async carryOut(signed, sender) {
      const stop = new AbortController();
      // The check may read the site's key over the network, and the page can go in that time.
      const stopFollowing = stopWithPage(sender, stop);
      try {
        const checked = await check(signed, ranIds);
        return checked.ok ? await runOnce(checked.request, checked.msLeft, stop) : notRun(checked.reason);
      } finally {
        stopFollowing();
      }
    },
    cancel(requestId) {
      if (ranIds.has(requestId)) running.get(requestId)?.abort();
      else cancelledEarly.add(requestId);
    },
  };
}

/** Stops a request when its page loads another document or ends. A page is subscribed to once, for all its requests. */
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
