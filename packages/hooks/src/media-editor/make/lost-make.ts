import { hasSameJson } from '@velmora/core/has-same-json';

/** The same make again is the one that the site may have done already: its key then keeps it from being paid twice. */
export function withKeyOfLostMake<Make extends { client_key: string }>(make: Make, lost: Make | null): Make {
  return lost && hasSameJson({ ...make, client_key: lost.client_key }, lost) ? lost : make;
}
