/*
 * Shows a failed read with a retry that passes the current AssetWork to the given loader, so one
 * component serves both the first read and the later batches.
 */
import { ASSETS_FAILED } from '@velmora/core/media-editor/asset/asset-words';
import { failedRead } from '@velmora/core/async/read';
import type { AssetWork } from '@velmora/hooks/media-editor/asset/asset-work';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { ReadFailed } from '@velmora/ui/status/read-failed';

/** Shown in place of assets that could not be read. */
export function AssetsFailed({ onRetry }: { onRetry(work: AssetWork): Promise<void> }) {
  const work = useAssetWork();
  const read = failedRead(ASSETS_FAILED, () => void onRetry(work));
  return <ReadFailed read={read} className="justify-center py-12" />;
}
