import { assetFileName } from '@velmora/core/media-editor/media-file-kinds';
import { saveClip } from '@velmora/hooks/media-editor/download/download-files';
import { useDownloadEnvironment } from '@velmora/hooks/media-editor/download/use-downloads';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { DownloadOptionsDialog } from '../modals/download-options-dialog';
import { AssetActionButton } from './asset-action-button';
import type { AssetButtonProps } from './asset-actions';

export function DownloadButton({ asset, showLabel }: AssetButtonProps) {
  // Hundreds of cards would each keep a window that nobody opens.
  const [dialog, setDialog] = useState<'never' | 'open' | 'closed'>('never');
  const { id, original_url, image_url, mime_type } = asset;
  return (
    <>
      <AssetActionButton
        label="下載"
        icon="download"
        showLabel={showLabel}
        onClick={() => setDialog('open')}
      />
      {dialog !== 'never' && (
        <DownloadOptionsDialog
          open={dialog === 'open'}
          source={{ kind: 'stored', url: original_url || image_url || '', originalType: mime_type }}
          filename={assetFileName(id, 'png')}
          onClose={() => setDialog('closed')}
        />
      )}
    </>
  );
}

export function VideoDownloadButton({ asset: { id, video_url }, showLabel }: AssetButtonProps) {
  const { notify } = useMediaEditor().stores;
  const environment = useDownloadEnvironment();
  const [isBusy, setIsBusy] = useState(false);
  const save = async () => {
    setIsBusy(true);
    try {
      await saveClip(environment, video_url ?? '', assetFileName(id, 'mp4'));
    } catch (error) {
      console.error('Failed to download:', id, error);
      notify('下載影片失敗', 'error');
    }
    setIsBusy(false);
  };
  return (
    <AssetActionButton
      label="下載影片"
      icon="download"
      showLabel={showLabel}
      isBusy={isBusy}
      onClick={() => void save()}
    />
  );
}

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
