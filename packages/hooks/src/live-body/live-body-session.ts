import { isTransaction } from '@velmora/core/document/body-transaction';
import type { OutsideBodyClaim } from '@velmora/core/document/seed-claim';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import type { CollabOptions, CollabParts } from '@velmora/editor/collab/collab-parts';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { Unsent } from '@velmora/editor/collab/update-outbox';
import type { YjsSync } from '@velmora/editor/collab/yjs-sync';
import type { BodyChannel } from './body-channel';
import type { LiveBodyParts } from './live-body-state';

export interface BuildOptions extends Omit<CollabOptions, 'channel' | 'nodes'> {
  /** Loads the editor nodes that only this kind of body has. They are loaded late, because they need the editor. */
  loadNodes?(): Promise<CollabOptions['nodes']>;
}

export interface LiveBodySession {
  isStopped(): boolean;
  channel(): PresenceChannel | null;
  writerCaret(): CollabParts['writerCaret'] | null;
  /** It may be called after `build`, if the site did not have the body before. */
  takeChannel(joined: BodyChannel): void;
  /** Returns null if it was called before, or if the session was stopped while the libraries were loading. */
  build(options: BuildOptions): Promise<LiveBodyParts | null>;
  /** Calls `start` once, and only if the editor's parts exist. */
  startSync(start: (document: LiveDocument) => YjsSync): void;
  /**
   * Keeps the claim until the session stops. Calls `onSettled` after the first response to the claim, and at once if
   * `claim` is null.
   */
  holdClaim(claim: OutsideBodyClaim | null, onSettled?: () => void): void;
  /** Anything that is not a transaction counts as a change by the person, because an unnecessary save does no harm. */
  isRemoteChange(transaction: unknown): boolean;
  flush(): Promise<void>;
  unsent(): Unsent;
  /** Returns true at the first call, then false. */
  stop(): boolean;
}

/**
 * The steps that all live bodies have in common. `createLiveBody` calls them in order. The session ignores calls that
 * come twice or too late.
 */
export function createLiveBodySession(): LiveBodySession {
  let stage: 'made' | 'building' | 'stopped' = 'made';
  let joined: BodyChannel | null = null;
  let parts: CollabParts | null = null;
  let sync: YjsSync | null = null;
  let heldClaim: OutsideBodyClaim | null = null;

  const isStopped = () => stage === 'stopped';
  const channel = () => joined?.channel ?? null;

  function bindCarets(): void {
    if (joined?.channel) parts?.carets?.bindChannel(joined.channel);
  }

  return {
    isStopped,
    channel,
    writerCaret: () => parts?.writerCaret ?? null,

    takeChannel(next) {
      joined = next;
      bindCarets();
    },

    async build({ loadNodes, ...options }) {
      if (stage !== 'made') return null;
      stage = 'building';
      const [{ buildCollabEditor }, nodes] = await Promise.all([
        // oxlint-disable-next-line no-restricted-imports -- loaded on first use
        import('@velmora/editor/collab/build-collab-editor'),
        loadNodes?.(),
      ]);
      const built = await buildCollabEditor({ ...options, nodes, channel: channel(), isClosed: isStopped });
      if (!built || isStopped()) {
        built?.carets?.stop();
        return null;
      }
      parts = built;
      bindCarets();
      return { doc: built.doc, extensions: built.extensions };
    },

    startSync(start) {
      if (parts) sync ??= start(parts.document);
    },

    holdClaim(claim, onSettled) {
      if (isStopped()) return claim?.stop();
      heldClaim = claim;
      if (!claim) return onSettled?.();
      void claim.settled.finally(() => isStopped() || onSettled?.());
    },

    isRemoteChange: (transaction) =>
      isTransaction(transaction) &&
      parts?.isChangeOrigin(transaction as Parameters<CollabParts['isChangeOrigin']>[0]) === true,

    flush: async () => sync?.flush(),
    unsent: () => sync?.unsent() ?? { bytes: 0, sendingAgain: false },

    stop() {
      if (isStopped()) return false;
      stage = 'stopped';
      joined?.writers.stop();
      heldClaim?.stop();
      sync?.stop();
      // Stopped before the channel is left, because removing the person's caret needs the channel.
      parts?.carets?.stop();
      joined?.leave();
      parts?.doc.destroy();
      heldClaim = sync = parts = null;
      return true;
    },
  };
}
