import type { KeptPictures } from '../../platform/platform-interfaces';

/** For clients that do not store pictures. Each is loaded from its own address. */
export const PASS_THROUGH_KEPT_PICTURES: KeptPictures = {
  source: (address) => address,
  forget() {},
};
