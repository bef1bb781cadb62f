/*
 * Shows how far a bulk change has come, as a status that screen readers can announce, and draws
 * nothing without progress.
 */
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import type { BulkProgress } from '@velmora/hooks/dataset/bulk/bulk-progress-store';

export function BulkProgressLine({ progress }: { progress: BulkProgress | null }) {
  if (!progress) return null;
  return (
    <span role="status" data-test="bulk-progress" className="shrink-0 text-xs text-muted">
      {BULK_WORDS.progress(progress.done, progress.total)}
    </span>
  );
}
