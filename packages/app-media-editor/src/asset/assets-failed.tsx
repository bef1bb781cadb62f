import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import type { AssetWork } from '@velmora/hooks/media-editor/asset/asset-work';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';

/** In the place of the assets that could not be read. */
export function AssetsFailed({ onRetry }: { onRetry(work: AssetWork): unknown }) {
  const work = useAssetWork();
  return (
    <div className="flex flex-col items-center gap-3 py-12">
      <StatusText tone="error" role="alert">
        資源讀不到，請再試一次。
      </StatusText>
      <Button variant="outline" onClick={() => void onRetry(work)}>
        再試一次
      </Button>
    </div>
  );
}
