import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { RUN_FAILED, RUN_UNSURE } from '@velmora/core/workflow/run/run-words';
import { serverMessage } from '@velmora/core/http/failure-lines';

export interface StartKeys {
  /**
   * Sends the request that starts a run. `act` names what is run. If nobody knows whether the last try of the same act
   * arrived, this one goes out with the same key, and the site returns the run that it may have started. Another
   * `saved` object makes it another run: the workflow was saved in between.
   */
  send<Result>(
    act: string,
    saved: object | null,
    request: (clientKey: string) => Promise<Result>,
  ): Promise<Result>;
}

export function createStartKeys(): StartKeys {
  const unsettled = new Map<string, { key: string; saved: object | null }>();
  return {
    async send(act, saved, request) {
      const last = unsettled.get(act);
      const key = last?.saved === saved ? last.key : crypto.randomUUID();
      unsettled.set(act, { key, saved });
      try {
        const result = await request(key);
        unsettled.delete(act);
        return result;
      } catch (error) {
        if (!mayHaveBeenDone(error)) unsettled.delete(act);
        throw error;
      }
    },
  };
}

/** The line for a run that did not start, or of which nobody knows whether it did. */
export const startFailureLine = (error: unknown, words = RUN_FAILED): string =>
  // The site's message for a 404 says nothing to a person.
  failureOf(error)?.status === 404 ? words : serverMessage(error, words, RUN_UNSURE);
