import { useSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { AssetActionButton } from './asset-action-button';
import type { AssetButtonProps } from './asset-actions';

export function FileDownloadButton({ asset: { original_url, name }, showLabel }: AssetButtonProps) {
  const { saveAddress } = useSiteFileDownload();
  return (
    <AssetActionButton
      label="下載"
      icon="download"
      showLabel={showLabel}
      onClick={() => void saveAddress({ address: original_url ?? '', name: name ?? '' })}
    />
  );
}
