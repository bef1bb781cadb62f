import { failedWords } from '@velmora/core/http/failure-lines';
import {
  startBulkChangeEndpoint,
  type BulkSelectionBody,
  type BulkSettings,
  type BulkStep,
} from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { BulkChangeRefused, startBulkChange } from '@velmora/core/dataset/bulk-change/start-bulk-change';
import { findNew } from '@velmora/core/http/find-new';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { BulkProgressStore } from './bulk-progress-store';

export type BulkStartOutcome = { ok: true } | { ok: false; message: string };

export interface BulkChangeSenderParts {
  http: HttpClient;
  /** The shown view and the selected rows. Null if nothing can be changed. */
  selected(): BulkSelection | null;
  progress: BulkProgressStore;
  onStarted(): void;
  /** Called if the site refuses or there are other rows now, because the selected rows may no longer exist. */
  onRefused(): void;
}

export interface BulkSelection {
  viewId: string;
  body: BulkSelectionBody;
  /**
   * Set if all matching rows are selected. Returns their number if there are more than the person has seen, otherwise
   * null.
   */
  readGrownCount?: () => Promise<number | null>;
}

export interface BulkChangeSender {
  /** Resolves to an error message if the change was not started. */
  start(step: BulkStep, settings?: BulkSettings): Promise<BulkStartOutcome>;
}

export function createBulkChangeSender({
  http,
  selected,
  progress,
  onStarted,
  onRefused,
}: BulkChangeSenderParts): BulkChangeSender {
  return {
    async start(step, settings = {}) {
      const selection = selected();
      if (!selection) return { ok: false, message: BULK_WORDS.startFailed };
      const { viewId, body, readGrownCount } = selection;
      const before = progress.getState().seen.map(({ id }) => id);
      const look = async () =>
        findNew(
          startBulkChangeEndpoint,
          progress.getState().seen,
          before,
          (change) => change.dataset_view_id === viewId,
        );
      try {
        const count = (await readGrownCount?.()) ?? null;
        if (count !== null) throw new BulkChangeRefused(BULK_WORDS.moreRows(count));
        await startBulkChange(http, viewId, step, body, settings, look);
        onStarted();
        return { ok: true };
      } catch (error) {
        if (!(error instanceof BulkChangeRefused))
          return { ok: false, message: failedWords(error, BULK_WORDS.startFailed, BULK_WORDS.startUnsure) };
        onRefused();
        return { ok: false, message: error.message };
      }
    },
  };
}
