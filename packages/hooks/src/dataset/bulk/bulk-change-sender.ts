import { failedWords } from '@velmora/core/http/failure-lines';
import type {
  BulkSelectionBody,
  BulkSettings,
  BulkStep,
} from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { BulkChangeRefused, startBulkChange } from '@velmora/core/dataset/bulk-change/start-bulk-change';
import { createRetryKeys } from '@velmora/core/http/retry-keys';
import type { HttpClient } from '@velmora/core/http/http-client';

export type BulkStartOutcome = { ok: true } | { ok: false; message: string };

export interface BulkChangeSenderParts {
  http: HttpClient;
  /** The shown view and the selected rows. Null if nothing can be changed. */
  selected(): { viewId: string; body: BulkSelectionBody } | null;
  onStarted(): void;
  /** Called if the site refuses, because the selected rows may no longer exist. */
  onRefused(): void;
}

export interface BulkChangeSender {
  /** Resolves to an error message if the change was not started. */
  start(step: BulkStep, settings?: BulkSettings): Promise<BulkStartOutcome>;
}

export function createBulkChangeSender({
  http,
  selected,
  onStarted,
  onRefused,
}: BulkChangeSenderParts): BulkChangeSender {
  const keys = createRetryKeys();

  return {
    async start(step, settings = {}) {
      const selection = selected();
      if (!selection) return { ok: false, message: BULK_WORDS.startFailed };
      try {
        await keys.send(JSON.stringify([step, settings, selection]), (key) =>
          startBulkChange(http, selection.viewId, step, selection.body, settings, key),
        );
        onStarted();
        return { ok: true };
      } catch (error) {
        if (!(error instanceof BulkChangeRefused))
          return { ok: false, message: failedWords(error, BULK_WORDS.startFailed) };
        onRefused();
        return { ok: false, message: error.message };
      }
    },
  };
}
