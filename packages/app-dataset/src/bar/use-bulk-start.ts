import type { BulkSettings, BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import type { BulkSelection } from '@velmora/hooks/dataset/bulk/bulk-change-sender';
import type { DatasetBulk } from '@velmora/hooks/dataset/bulk/dataset-bulk';
import { useState } from 'react';

/** A question about an action, and the state of the request that starts it. */
export interface BulkStart {
  /** The open question. It is about the rows that were selected when it was opened. */
  asked: { step: BulkStep; picked: BulkSelection } | null;
  ask(step: BulkStep): void;
  close(): void;
  busy: boolean;
  /** The reason why the change could not be started. */
  error: string | null;
  start(settings?: BulkSettings): void;
  forgetError(): void;
}

export function useBulkStart({ picked, sender }: Pick<DatasetBulk, 'picked' | 'sender'>): BulkStart {
  const [asked, setAsked] = useState<BulkStart['asked']>(null);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function start(settings?: BulkSettings): Promise<void> {
    if (!asked) return;
    setBusy(true);
    setError(null);
    const outcome = await sender.start(asked.picked, asked.step, settings);
    setBusy(false);
    setAsked(outcome.ok ? null : { ...asked, picked: outcome.picked });
    if (!outcome.ok) setError(outcome.message);
  }

  return {
    asked,
    ask(step) {
      const rows = picked();
      setError(null);
      setAsked(rows && { step, picked: rows });
    },
    close: () => setAsked(null),
    busy,
    error,
    start: (settings) => void start(settings),
    forgetError: () => setError(null),
  };
}
