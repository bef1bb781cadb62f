import type { BridgeAnswer } from '../bridge-wire';

/** From a page to the main process. A message without a number waits for no answer. */
export interface PageMessage {
  ask?: number;
  channel: string;
  value: unknown;
}

/** From the main process to a page. */
export type MainMessage = { answered: number; answer: BridgeAnswer } | { channel: string; value: unknown };
