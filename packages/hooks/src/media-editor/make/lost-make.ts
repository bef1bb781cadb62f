import { hasSameJson } from '@velmora/core/json/has-same-json';

/**
 * A make that is pressed again after its response was lost may have been done by the site already. It is sent with the
 * same key, so that it is not paid twice.
 */
export function withKeyOfLostMake<Make extends { client_key: string }>(make: Make, lost: Make | null): Make {
  return lost && hasSameJson({ ...make, client_key: lost.client_key }, lost) ? lost : make;
}
