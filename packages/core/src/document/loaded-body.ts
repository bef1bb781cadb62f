import type { BodyDoc } from './body-doc';

/** The body of a page or a table row as the site stores it. */
export interface LoadedBody {
  /** The log of Yjs updates in order, each in base64. */
  updates: string[];
  /** The JSON copy of the body. */
  content: BodyDoc | null;
  bodyWrittenOutside: boolean;
  /**
   * True if the site did not respond, so that the log is the device's copy. `bodyWrittenOutside` may then be out of
   * date.
   */
  standsIn?: boolean;
  /** True if the log is the device's copy, and later updates arrive by the sync. */
  isSynced?: boolean;
}
