import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import { NO_FILTERS, readRunList } from '@velmora/core/workflow/run/run-list';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { RUN_FAILED, RUN_UNSURE } from '@velmora/core/workflow/run/run-words';

export interface Start<Result> {
  /** Identifies the action, for example "run node X of workflow Y". */
  act: string;
  /** The version of the graph. With another version, it is another action. */
  version: string | null | undefined;
  request(clientKey: string): Promise<Result>;
}

export interface RunStart<Result> extends Start<Result> {
  workflowId: string;
  /**
   * Called if the response was lost but the run is found later. The caller should tell the person, because the next
   * press starts another run.
   */
  onFound(run: WorkflowRun): void;
}

interface Unsettled {
  key: string;
  version: string | null | undefined;
  /** Stops searching for the run that the last attempt may have started. */
  search: AbortController;
}

/** The actions of which it is not known whether they were started. Kept when the person leaves the app. */
const unsettledOf = new WeakMap<HttpClient, Map<string, Unsettled>>();

/**
 * Sends a request that starts something. If it is not known whether the last attempt succeeded, the same key is sent
 * again, so that the site returns what it has already started.
 */
export async function sendStart<Result>(
  http: HttpClient,
  { act, version, request }: Start<Result>,
  onUnsure?: (start: Unsettled, end: () => void) => void,
): Promise<Result> {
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
  try {
    const result = await request(key);
    end();
    return result;
  } catch (error) {
    if (mayHaveBeenDone(error)) onUnsure?.(start, end);
    else end();
    throw error;
  }
}

/**
 * The same for a run. If the response is lost, the run is searched for, because the key must not be kept for ever:
 * hours later, pressing the button would only return the old run.
 */
export const sendRunStart = <Result>(
  http: HttpClient,
  { workflowId, onFound, ...start }: RunStart<Result>,
): Promise<Result> =>
  sendStart(http, start, ({ key, search: { signal } }, end) => {
    const read = () => readRunList(http, workflowId, NO_FILTERS);
    untilAnswered(read, { tries: Infinity, signal }).then(
      ({ runs }) => {
        const run = runs.find((each) => each.client_key === key);
        if (!run || signal.aborted) return;
        end();
        onFound(run);
      },
      () => {},
    );
  });

/** The error message if a run did not start, or if that is not known. */
export const startFailureLine = (error: unknown, words = RUN_FAILED): string =>
  // The site's message for a 404 is not written for people.
  failureOf(error)?.status === 404 ? words : serverMessage(error, words, RUN_UNSURE);
