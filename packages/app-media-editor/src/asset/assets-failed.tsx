import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import type { AssetWork } from '@velmora/hooks/media-editor/asset/asset-work';
import { ReadFailed } from '../parts/read-failed';

/** In the place of the assets that could not be read. */
export function AssetsFailed({ onRetry }: { onRetry(work: AssetWork): unknown }) {
  const work = useAssetWork();
  return <ReadFailed words="資源讀不到，請再試一次。" onRetry={() => void onRetry(work)} />;
}
