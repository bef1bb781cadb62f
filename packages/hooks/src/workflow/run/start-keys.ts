import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import { NO_FILTERS, readRunList } from '@velmora/core/workflow/run/run-list';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { readRun } from '@velmora/core/workflow/run/run-requests';
import { RUN_FAILED, RUN_UNSURE } from '@velmora/core/workflow/run/run-words';

/** A request that starts something on the site, such as a run. */
export interface Start<Result, Found> {
  /** Identifies the action, for example "run node X of workflow Y". */
  act: string;
  /** The version of the graph. With another version, it is another action. */
  version: string | null | undefined;
  request(clientKey: string): Promise<Result>;
  /** Searches the site for what the request with this key has started. */
  find(clientKey: string): Promise<Found | undefined>;
  /**
   * Called if the response was lost but what the request started is found later. The caller should tell the person,
   * because the next press starts another one.
   */
  onFound(found: Found): void;
}

export interface RunStart<Result> extends Omit<Start<Result, WorkflowRun>, 'find'> {
  workflowId: string;
}

interface Unsettled {
  key: string;
  version: string | null | undefined;
  /** Stops searching for the run that the last attempt may have started. */
  search: AbortController;
}

/** The actions of which it is not known whether they were started. Kept when the person leaves the app. */
const unsettledOf = new WeakMap<HttpClient, Map<string, Unsettled>>();

/** How long the person waits for the first search after a lost response. */
const FIRST_LOOK_MS = 5000;

/**
 * How often the site is asked again, over about two minutes. A request that got no response may still be on its way
 * when the site is first asked.
 */
const MOST_LOOKS = 8;

/**
 * Sends a request that starts something. If the response is lost, searches for what the request has started and returns
 * that. If nothing is found, the next attempt sends the same key, so that the site returns what it has already started.
 * Meanwhile the search is repeated, because the key must not be kept for ever: hours later, pressing the button would
 * only return the old run.
 */
export async function sendStart<Result, Found>(
  http: HttpClient,
  { act, version, request, find, onFound }: Start<Result, Found>,
): Promise<Result | Found> {
  const unsettled = unsettledOf.get(http) ?? new Map<string, Unsettled>();
  unsettledOf.set(http, unsettled);
  const last = unsettled.get(act);
  last?.search.abort();
  const key = last && last.version === version ? last.key : crypto.randomUUID();
  const start = { key, version, search: new AbortController() };
  unsettled.set(act, start);
  const end = () => {
    if (unsettled.get(act) === start) unsettled.delete(act);
  };
  const search = async () => {
    const { signal } = start.search;
    for (let looks = 1; looks <= MOST_LOOKS; looks += 1) {
      const found = await untilAnswered(() => find(key), { tries: Infinity, signal });
      if (signal.aborted) return;
      if (found !== undefined) {
        end();
        return onFound(found);
      }
      await new Promise<void>((resolve) => void systemTimers.after(doublingWaitMs(looks), resolve));
    }
    // The request never arrived. The next attempt may as well begin anew.
    end();
  };
  try {
    const result = await request(key);
    end();
    return result;
  } catch (error) {
    if (!mayHaveBeenDone(error)) {
      end();
      throw error;
    }
    const found = await withinTime(() => find(key), FIRST_LOOK_MS, systemTimers).catch(() => undefined);
    if (found !== undefined) {
      end();
      return found;
    }
    search().catch(() => {});
    throw error;
  }
}

export const sendRunStart = <Result>(
  http: HttpClient,
  { workflowId, ...start }: RunStart<Result>,
): Promise<Result | WorkflowRun> =>
  sendStart(http, {
    ...start,
    async find(key) {
      const { runs } = await readRunList(http, workflowId, NO_FILTERS);
      const listed = runs.find((run) => run.client_key === key);
      return listed && readRun(http, listed.id);
    },
  });

/** The error message if a run did not start, or if that is not known. */
export const startFailureLine = (error: unknown, words = RUN_FAILED): string =>
  // The site's message for a 404 is not written for people.
  failureOf(error)?.status === 404 ? words : serverMessage(error, words, RUN_UNSURE);
