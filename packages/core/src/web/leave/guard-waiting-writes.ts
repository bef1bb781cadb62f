import type { HttpClient } from '../../http/http-client';
import { pageUnsavedWork } from './page-unsaved-work';

/**
 * A change that still waits for an earlier request or for the connection would be lost when the page closes. So it counts
 * as unsaved work until it is sent.
 */
export function guardWaitingWrites(
  http: HttpClient,
  unsavedWork: Pick<typeof pageUnsavedWork, 'untilSaved'> = pageUnsavedWork,
): HttpClient {
  const { inTurn } = http;
  if (!inTurn) return http;
  return {
    ...http,
    holdUnsent: (change) => void unsavedWork.untilSaved(change.catch(() => {})),
    inTurn(thing, write) {
      let begin = () => {};
      void unsavedWork.untilSaved(new Promise<void>((resolve) => (begin = resolve)));
      return inTurn(thing, () => {
        begin();
        return write();
      });
    },
  };
}
