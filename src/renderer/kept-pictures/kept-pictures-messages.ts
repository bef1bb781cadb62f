/** The messages from the page to the service worker that stores copies of the site's pictures. */
export type KeptPicturesMessage =
  | { kind: 'addresses'; addresses: readonly string[] }
  | { kind: 'forget'; address: string }
  /** The worker responds over the port that comes with it, when all copies are deleted. */
  | { kind: 'clear' };

export const KEPT_PICTURES_STORE = 'kept-pictures';
