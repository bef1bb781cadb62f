import { afterSiteCheck } from '@velmora/core/http/check-site';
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

export type BulkStartOutcome =
  | { ok: true }
  | {
      ok: false;
      message: string;
      /** The same rows, with their number as it is now. */
      picked: BulkSelection;
    };

export interface BulkChangeSenderParts {
  http: HttpClient;
  progress: BulkProgressStore;
  onStarted(): void;
  /** Called if the site refuses or there are other rows now, because the selected rows may no longer exist. */
  onRefused(): void;
}

/** The rows that were selected when a question was opened. */
export interface BulkSelection {
  viewId: string;
  body: BulkSelectionBody;
  count: number;
  /** If false, there may be fewer rows than `count`, and the question shows no number. */
  isCertain: boolean;
  /** Only set if all matching rows are selected. Returns how many they are on the site. */
  recount?: () => Promise<number | null>;
}

export const shownCountOf = ({ count, isCertain }: BulkSelection): number | null =>
  isCertain ? count : null;

export interface BulkChangeSender {
  /** Starts nothing if the number of matching rows is no longer the one that the person was asked about. */
  start(picked: BulkSelection, step: BulkStep, settings?: BulkSettings): Promise<BulkStartOutcome>;
}

export function createBulkChangeSender({
  http,
  progress,
  onStarted,
  onRefused,
}: BulkChangeSenderParts): BulkChangeSender {
  return {
    async start(picked, step, settings = {}) {
      const { viewId, body, count, recount } = picked;
      const before = progress.getState().seen.map(({ id }) => id);
      const look = afterSiteCheck(http, async () =>
        findNew(
          startBulkChangeEndpoint,
          progress.getState().seen,
          before,
          (change) => change.dataset_view_id === viewId,
        ),
      );
      try {
        const now = (await recount?.()) ?? count;
        if (now !== count || now === 0) {
          onRefused();
          const next = { ...picked, count: now };
          return { ok: false, message: BULK_WORDS.otherRows(now && shownCountOf(next)), picked: next };
        }
        await startBulkChange(http, viewId, step, body, settings, look);
        onStarted();
        return { ok: true };
      } catch (error) {
        if (error instanceof BulkChangeRefused) {
          onRefused();
          return { ok: false, message: error.message, picked };
        }
        const message = failedWords(error, BULK_WORDS.startFailed, BULK_WORDS.startUnsure);
        return { ok: false, message, picked };
      }
    },
  };
}
