import type { BridgeAnswer } from '../bridge-wire';

/** A message from a page to the main process. Without a number, it expects no response. */
export interface PageMessage {
  ask?: number;
  channel: string;
  value: unknown;
}

/** A message from the main process to a page. */
export type MainMessage = { answered: number; answer: BridgeAnswer } | { channel: string; value: unknown };
