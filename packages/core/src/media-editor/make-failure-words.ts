import { errorMessage } from '../http/failure-lines';
import { failureOf, mayHaveBeenDone } from '../http/request-failures';

export interface MakeFailureWords {
  failed: string;
  /** For a lost response: the make may be done, and is paid. */
  unsure: string;
}

/** What a card says when its make was refused: the site's own words where it gave any that are meant for a person. */
export function makeRefusalWords(error: unknown, { failed, unsure }: MakeFailureWords): string {
  if (mayHaveBeenDone(error)) return unsure;
  return (failureOf(error)?.status ?? 500) < 500 ? errorMessage(error, failed) : failed;
}

/** For a picture or a clip that keeps a make from starting. */
export const unreadFileWords = (name: string) => `無法讀取「${name}」，請移除它再試一次`;
