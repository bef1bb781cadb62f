import { errorMessage } from '../http/failure-lines';
import { failureOf, mayHaveBeenDone } from '../http/request-failures';

export interface MakeFailureWords {
  failed: string;
  /** Shown if the response was lost. The result may have been generated and paid. */
  unsure: string;
}

/** The error message of a card. The site's own message is used if it is meant for the person. */
export function makeRefusalWords(error: unknown, { failed, unsure }: MakeFailureWords): string {
  if (mayHaveBeenDone(error)) return unsure;
  return (failureOf(error)?.status ?? 500) < 500 ? errorMessage(error, failed) : failed;
}

/** Shown if a picture or a clip cannot be read, so that the request is not sent. */
export const unreadFileWords = (name: string) => `無法讀取「${name}」，請移除它再試一次`;
