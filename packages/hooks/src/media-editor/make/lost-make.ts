import { hasSameJson } from '@velmora/core/json/has-same-json';

/**
 * If the response of a make was lost, the site may have done it. Pressing again with the same values sends the same
 * key, so that it is not paid twice.
 */
export function withKeyOfLostMake<Make extends { client_key: string }>(make: Make, lost: Make | null): Make {
  return lost && hasSameJson({ ...make, client_key: lost.client_key }, lost) ? lost : make;
}
