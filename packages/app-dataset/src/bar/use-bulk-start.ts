import type { BulkSettings, BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import type { BulkChangeSender } from '@velmora/hooks/dataset/bulk/bulk-change-sender';
import { useState } from 'react';

/** What the question of a step shows of its start. */
export interface BulkStart {
  busy: boolean;
  /** Why the change did not start. */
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
