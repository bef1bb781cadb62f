import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import { NO_FILTERS, readRunList } from '@velmora/core/workflow/run/run-list';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { RUN_FAILED, RUN_UNSURE } from '@velmora/core/workflow/run/run-words';

export interface Start<Result> {
  /** Names what is started. */
  act: string;
  /** The version of what is started. Another one makes it another start. */
  version: string | null | undefined;
  request(clientKey: string): Promise<Result>;
}

export interface RunStart<Result> extends Start<Result> {
  workflowId: string;
  /** Hears of the run if its response was lost and it is found later. Tell the person: their next press starts another. */
  onFound(run: WorkflowRun): void;
}

interface Unsettled {
  key: string;
  version: string | null | undefined;
  /** Ends the search for what the last try has started. */
  search: AbortController;
}

/** What the page has started without learning the outcome. It outlives the visit of an app. */
const unsettledOf = new WeakMap<HttpClient, Map<string, Unsettled>>();

/**
 * Sends a request that starts something. If nobody knows whether the last try of the same start arrived, this one goes
 * out with the same key, and the site returns what it may have started.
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
 * The same for a run. One whose response was lost is looked for, since its key must end with what is known of it: hours
 * later, a press would only bring back the old run.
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

/** The line for a run that did not start, or of which nobody knows whether it did. */
export const startFailureLine = (error: unknown, words = RUN_FAILED): string =>
  // The site's message for a 404 says nothing to a person.
  failureOf(error)?.status === 404 ? words : serverMessage(error, words, RUN_UNSURE);
