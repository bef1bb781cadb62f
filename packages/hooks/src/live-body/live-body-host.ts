import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import type { SeedClaimAnswer } from '@velmora/core/document/seed-claim';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { Timers } from '@velmora/core/time/timers';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { BodyChannel, BodyChannelOptions } from './body-channel';
import type { BuildOptions } from './live-body-session';
import type { BackgroundSender } from './background-sender';
import type { PageLeave } from './page-leave';

/** The source from which an open body is read. */
export interface BodySource<Loaded extends LoadedBody> {
  /**
   * Calls `draw` with the updates, once or several times. The returned value contains all of them. It is called again
   * after a failure. `hasGap` tells whether the updates so far depend on missing ones.
   */
  load(draw: (updates: readonly string[]) => void, hasGap: () => boolean): Promise<Loaded>;
  /** Always reads from the site, even if the device has the body. */
  readSite(): Promise<LoadedBody>;
  /** Calls `apply` with each update that reaches the device after `load`. Returns the function that stops it. */
  follow?(apply: (payload: string) => void): () => void;
  /** Called with each update from another window. */
  received?(payload: string): void;
  stop?(): void;
  /**
   * Whether the site has not created the page yet. The updates that were not sent when it was closed are then the whole
   * body, and are shown without waiting for `load`.
   */
  isAwaited?(): boolean;
}

/**
 * What a page or a table row provides for its live body. All functions may still be called after the body was closed.
 */
export interface LiveBodyHost<Loaded extends LoadedBody = LoadedBody> {
  /** The key of this body among the unsent changes of the window. It may change when a new item is saved. */
  queueName(): string;
  person: PresenceMember | null;
  connectivity: Connectivity;
  backgroundSender: BackgroundSender;
  leave?: PageLeave | null;
  timers?: Pick<Timers, 'after'>;
  loadNodes?: BuildOptions['loadNodes'];

  /** Returns null if the body is not shown, or does not exist on the site yet, as for a new row. */
  joinChannel(writerCaret: BodyChannelOptions['writerCaret']): BodyChannel | null;
  /** The event of the channel with the updates of other windows. */
  updatedEvent: string;
  source: BodySource<Loaded>;
  socketId(): string | undefined;
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  /** Asks the site whether this window may insert a body that was written outside the editor into the updates. */
  claimSeed(): Promise<SeedClaimAnswer>;
  saveCachedCopy(json: BodyDoc): Promise<unknown>;
  /**
   * Creates the item to which the body belongs, if it does not exist on the site, and then calls `join`. Called before
   * a Cached Copy is saved. If it rejects, the copy keeps waiting.
   */
  bringToSite?(): Promise<unknown>;
  /** Whether the body cannot be saved now. Its Cached Copy then waits, even after `stop`. */
  isHeldBack?(): boolean;

  /** Returns the content of the mounted editor. */
  readBody(): BodyDoc | undefined;
  mayEdit(): boolean;
  /** Whether nobody may change the body now, because it is locked or was opened offline. */
  isReadOnly(): boolean;
  openedOffline(): boolean;

  /** Called when the updates are in the editor. `afterSending` calls its function when the site has all changes. */
  onLogRead?(loaded: Loaded, afterSending: (work: () => void) => void): void;
  /** Calls `replace`, which replaces the whole body. The page or row can do something before and after it. */
  aroundReplacement?(replace: () => void): void;
  onReadFailed(error: unknown): void;
  /**
   * Called when the body could not be saved. It must be shown as unsaved until `onSaved` is called. `error` is that of
   * the failed request, if there was one.
   */
  onSaveError?(error?: unknown): void;
  onSaved?(): void;
  /**
   * Called at most once, if the site refuses the last changes for good after the body was closed. `body` is what it
   * showed.
   */
  onEditsLost?(error: unknown, body: BodyDoc | undefined): void;
  onBodyLoaded?(): void;
  /**
   * Called if the editor must be replaced. The page or row must stop this live body and create a new one, which
   * reads the body again.
   */
  openAgain(): void;
}
