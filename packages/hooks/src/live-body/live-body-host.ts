import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import type { SeedClaimAnswer } from '@velmora/core/document/seed-claim';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { Timers } from '@velmora/core/time/timers';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { BodyChannel, BodyChannelOptions } from './body-channel';
import type { BuildOptions } from './live-body-session';
import type { OwedSends } from './owed-sends';
import type { PageLeave } from './page-leave';

/** Where an open body is read from. */
export interface BodySource<Loaded extends LoadedBody> {
  /**
   * Hands the log's updates to `draw`, in as many portions as they come. What it returns holds all of them. It is
   * called again after a failure. `hasGap` tells whether what was drawn builds on updates that are missing.
   */
  load(draw: (updates: readonly string[]) => void, hasGap: () => boolean): Promise<Loaded>;
  /** Asks the site, whatever the device holds. */
  readSite(): Promise<LoadedBody>;
  /** Hands over each update that reaches the device and that `load` did not return. Returns the function that stops it. */
  follow?(apply: (payload: string) => void): () => void;
  /** Told of each update that came from another window. */
  heard?(payload: string): void;
  stop?(): void;
}

/** What a page or a table row hands to its live body. All of it may still be called after the body has closed. */
export interface LiveBodyHost<Loaded extends LoadedBody = LoadedBody> {
  /** Names this body among the window's owed sends. A new thing's name may change once the site holds it. */
  lane(): string;
  person: PresenceMember | null;
  connectivity: Connectivity;
  owed: OwedSends;
  leave?: PageLeave | null;
  timers?: Pick<Timers, 'after'>;
  loadNodes?: BuildOptions['loadNodes'];

  /** Returns null while the site does not hold the body yet, as for a new row. */
  joinChannel(writerCaret: BodyChannelOptions['writerCaret']): BodyChannel | null;
  /** The channel's event that carries the other windows' updates. */
  updatedEvent: string;
  source: BodySource<Loaded>;
  socketId(): string | undefined;
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  claimSeed(): Promise<SeedClaimAnswer>;
  saveCachedCopy(json: BodyDoc): Promise<unknown>;
  /**
   * Makes the thing that the body belongs to, if the site does not hold it yet, and then calls `join`. Asked before a
   * Cached Copy is saved. A rejection leaves the copy waiting.
   */
  bringToSite?(): Promise<unknown>;
  /** True while the body may not reach the site, so that its Cached Copy waits, even past the stop. */
  isHeldBack?(): boolean;

  /** Of the editor that is drawn at the moment. */
  readBody(): BodyDoc | undefined;
  mayEdit(): boolean;
  /** True when nobody may write into the body just now, such as one that is locked or was opened offline. */
  isReadOnly(): boolean;
  openedOffline(): boolean;

  /** The host's own steps once the log is in the editor. `afterSending` runs its work once the site has every change. */
  onLogRead?(loaded: Loaded, afterSending: (work: () => void) => void): void;
  /** Runs `putIn`, which replaces the whole body, with steps of the host's own around it. */
  aroundLanding?(putIn: () => void): void;
  onReadFailed(error: unknown): void;
  /** The screen shows that the body is not saved from `onSaveError` until `onSaved`. `error` is that of the failed send, if any. */
  onSaveError?(error?: unknown): void;
  onSaved?(): void;
  /** The body has closed, and the site refused its last edits for good. `body` is what it showed. Called once at most. */
  onEditsLost?(error: unknown, body: BodyDoc | undefined): void;
  onBodyLoaded?(): void;
  /** The editor can no longer follow the body. Stop this live body and make a new one, which reads it anew. */
  openAgain(): void;
}
