/*
 * Three buttons offer an asset for download and differ in the route the file takes. A picture goes
 * through a dialog of options, a clip starts at once and shows that it is busy, and any other file
 * is handed to the platform by its address. Pictures and clips are named after the asset's id,
 * while other files keep their own name.
 */
import { assetFileName } from '@velmora/core/media-editor/media-file-kinds';
import { useClipDownload } from '@velmora/hooks/media-editor/download/use-clip-download';
import { useSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { DownloadOptionsDialog } from '../download/download-options-dialog';
import { AssetActionButton } from './asset-action-button';
import type { AssetButtonProps } from './asset-actions';

/**
 * After the first opening, the state alternates between 'open' and 'closed' and does not return to
 * 'never', so React keeps the dialog mounted and closes it through its open prop.
 */
export function DownloadButton({ asset, showLabel }: AssetButtonProps) {
  // The dialog is rendered only once it is opened, because the grid may contain hundreds of cards.
  const [dialog, setDialog] = useState<'never' | 'open' | 'closed'>('never');
  // The address is chosen with || and not ??, so an empty original_url also falls back to
  // image_url.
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
  const download = useClipDownload();
  const [isBusy, setIsBusy] = useState(false);
  // The await separates the two state changes. Without it, React would batch them and the button
  // would never look busy.
  const save = async () => {
    setIsBusy(true);
    await download(video_url ?? '', assetFileName(id, 'mp4'));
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
