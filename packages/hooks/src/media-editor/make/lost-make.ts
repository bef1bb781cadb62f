import { hasSameJson } from '@velmora/core/json/has-same-json';

/**
 * If the response to a request for pictures or a clip was lost, the site may have generated them. Pressing again with
 * the same values sends the same key, so that nothing is paid twice.
 */
export function withKeyOfLostMake<Make extends { client_key: string }>(make: Make, lost: Make | null): Make {
  return lost && hasSameJson({ ...make, client_key: lost.client_key }, lost) ? lost : make;
}
