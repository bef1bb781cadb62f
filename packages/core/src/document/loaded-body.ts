import type { BodyDoc } from './body-doc';

/** What the site holds of a body, be it a page's or a table row's. */
export interface LoadedBody {
  /** The update log in its order, each update as base64. */
  updates: string[];
  /** The Cached Copy. */
  content: BodyDoc | null;
  bodyWrittenOutside: boolean;
  /** When that was, to the site's clock. It names this rewrite, and no other one. */
  bodyWrittenAt?: string | null;
  /** The site did not answer and the device's log stands in, so nobody knows whether the body is marked. */
  standsIn?: boolean;
  /** The log comes from the device, to which the sync brings every later update as well. */
  isSynced?: boolean;
}
