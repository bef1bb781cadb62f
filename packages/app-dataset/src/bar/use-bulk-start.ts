import type { BulkSettings, BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import type { BulkChangeSender } from '@velmora/hooks/dataset/bulk/bulk-change-sender';
import { useState } from 'react';

/** The state of the request that starts an action, for its question. */
export interface BulkStart {
  busy: boolean;
  /** The reason why the change could not be started. */
  error: string | null;
  start(step: BulkStep, settings?: BulkSettings): void;
  forgetError(): void;
}

export function useBulkStart(sender: BulkChangeSender, onStarted: () => void): BulkStart {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function start(step: BulkStep, settings?: BulkSettings): Promise<void> {
    setBusy(true);
    setError(null);
    const outcome = await sender
      .start(step, settings)
      .catch(() => ({ ok: false, message: BULK_WORDS.startFailed }) as const);
    setBusy(false);
    if (outcome.ok) onStarted();
    else setError(outcome.message);
  }

  return {
    busy,
    error,
    start: (step, settings) => void start(step, settings),
    forgetError: () => setError(null),
  };
}
