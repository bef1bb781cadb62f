import type { BodyDoc } from './body-doc';

/** What the site holds of a body, be it a page's or a table row's. */
export interface LoadedBody {
  /** The update log in its order, each update as base64. */
  updates: string[];
  /** The Cached Copy. */
  content: BodyDoc | null;
  bodyWrittenOutside: boolean;
  /** When that was, on the site's clock. It tells one such rewrite from another. */
  bodyWrittenAt?: string | null;
  /** The site did not answer, and the log is the device's. `bodyWrittenOutside` may then be wrong. */
  standsIn?: boolean;
  /** The log comes from the device, to which the sync brings every later update as well. */
  isSynced?: boolean;
}
