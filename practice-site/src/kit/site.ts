import type { LiveSocket } from '../server/live-socket';
import type { SyncTokens } from '../server/sync-service/sync-tokens';
import type { SiteTokens } from '../server/tokens';
import type { Background } from './background';
import type { SiteServices, SiteTables } from './feature';
import type { FileStore } from './file-store';
import type { LeavesOut } from './least-reply';

/** The site as routes, streams, seeds and services get it. A feature uses another one through `services`. */
export interface Site extends Background {
  /** May differ from one start to the next: keep ids in rows, not addresses. */
  address: string;
  /**
   * A folder for data that cannot be stored in tables, such as a git repository. Null on a site without a data folder.
   */
  keptFolder: string | null;
  tables: SiteTables;
  files: FileStore;
  services: SiteServices;
  /** Sends events to the clients on a channel. Those of a request are sent once it has succeeded. */
  live: LiveSocket;
  tokens: SiteTokens;
  syncTokens: SyncTokens;
  settings: SiteSettings;
  now(): number;
  /**
   * The time for a row, in ISO form; the sync service converts it to the form in which the real one sends it.
   * Each call returns a later time than the last, so rows written in one millisecond keep their order.
   */
  time(): string;
  /** For seeds: the ISO time so many minutes ago. */
  ago(minutes: number): string;
}

/** Settings that may be changed while the site runs. */
export interface SiteSettings {
  minimumBuild: number;
  /** How long an access token lives. */
  accessSeconds: number;
  /** Multiplies every `pause`: 0 in tests, 1 for a person who watches. */
  pace: number;
  /** How long a write takes to reach the clients' databases. */
  syncLagMs: number;
  /**
   * Names of streams and live events that this site does not use. A client that subscribes such a stream gets nothing,
   * and the events are sent under another name. A site may choose these names, so the program must not depend on them.
   */
  otherNames: readonly string[];
  /** Which of the keys that the real site does not always send are missing in the responses. */
  leavesOut: LeavesOut;
}
