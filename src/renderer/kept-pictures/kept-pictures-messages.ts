/** What the page tells the worker that keeps the site's pictures. */
export type KeptPicturesMessage =
  | { kind: 'addresses'; addresses: readonly string[] }
  | { kind: 'forget'; address: string }
  /** Answered over the port that comes with it, once nothing is kept any more. */
  | { kind: 'clear' };

export const KEPT_PICTURES_STORE = 'kept-pictures';
