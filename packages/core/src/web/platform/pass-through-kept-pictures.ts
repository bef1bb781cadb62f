import type { KeptPictures } from '../../platform/platform-interfaces';

/** Of a client that keeps no pictures by itself: each is drawn from its own address. */
export const PASS_THROUGH_KEPT_PICTURES: KeptPictures = {
  source: (address) => address,
  forget() {},
};
