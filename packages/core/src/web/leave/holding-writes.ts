import type { HttpClient } from '../../http/http-client';
import { pageUnsavedWork } from './page-unsaved-work';

/** A write that still waits for an earlier one would be lost with the page, so every way out asks about it first. */
export function holdingWrites(
  http: HttpClient,
  unsavedWork: Pick<typeof pageUnsavedWork, 'untilSaved'> = pageUnsavedWork,
): HttpClient {
  const { inTurn } = http;
  if (!inTurn) return http;
  return {
    ...http,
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
