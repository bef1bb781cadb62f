import type { KeptPictures } from '../../platform/platform-interfaces';

/**
 * Each picture is loaded from its own address. For clients that store no copies of pictures, or store them under that
 * address.
 */
export const PASS_THROUGH_KEPT_PICTURES: KeptPictures = {
  source: (address) => address,
  forget() {},
};
