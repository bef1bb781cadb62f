/*
 * Opens a task's output in a modal, given only its asset id. `useTaskOutputAsset` reads the asset
 * and reports the loading, failed and offline states, each of which has its own line in the body.
 * Once the asset is there, its type decides both the view and the footer: a file adds a download
 * button, which then takes over as the main action.
 */
import {
  ASSET_OUTPUT_DOWNLOAD_LABEL,
  OUTPUT_CLOSE_LABEL,
} from '@velmora/core/ai-agent/task/task-panel-words';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { useTaskOutputAsset } from '@velmora/hooks/ai-agent/chat/task/use-task-output-asset';
import { useSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { Spinner } from '@velmora/ui/status/spinner';

import { AssetFileCard } from '../../asset-picker/asset-file-card';
import { ClipPlayer } from '../../asset-picker/clip-player';

export interface AssetOutputDialogProps {
  assetId: string;
  title: string;
  onClose(): void;
}

/** Plays a clip, shows a picture, or offers a file for download. */
export function AssetOutputDialog({ assetId, title, onClose }: AssetOutputDialogProps) {
  const { asset, loading, failed, needsConnection } = useTaskOutputAsset(assetId);
  // False until the asset has arrived, so Close starts as the primary button and turns quiet only
  // when a file brings the download button.
  const isFile = asset?.type === 'file';

  return (
    <ModalShell
      title={title}
      onClose={onClose}
      widthClass="max-w-3xl"
      closesOnBackdrop
      footer={
        <>
          <Button
            variant={isFile ? 'quiet' : 'primary'}
            data-test="asset-output-close"
            onClick={() => onClose()}
          >
            {OUTPUT_CLOSE_LABEL}
          </Button>
          {isFile && <FileDownloadButton asset={asset} />}
        </>
      }
    >
      <div data-test="asset-output" className="flex min-h-40 flex-col items-center justify-center">
        {loading && <Spinner size="6" />}
        {needsConnection && <StatusText role="status">{NEEDS_CONNECTION_TO_VIEW_WORDS}</StatusText>}
        {failed && (
          <StatusText ref={bringIntoView} tone="error" role="alert">
            無法開啟這個資源。
          </StatusText>
        )}
        {asset && <AssetOutputView asset={asset} title={title} />}
      </div>
    </ModalShell>
  );
}

/**
 * Picks the view by type. The addresses may be null, which `src` doesn't accept; as undefined, the
 * attribute is left out and the title still names the element.
 */
function AssetOutputView({ asset, title }: { asset: Asset; title: string }) {
  if (asset.type === 'video') {
    return (
      <ClipPlayer
        src={asset.video_url ?? undefined}
        aria-label={title}
        className="max-h-[60vh] w-full rounded-md bg-black"
      />
    );
  }
  if (asset.type === 'image')
    return <img src={asset.image_url ?? undefined} alt={title} className="max-w-full rounded-md" />;

  // Any type other than video and image ends here, so a new type gets a file card until it has a
  // branch of its own.
  return (
    <div className="size-40 overflow-hidden rounded-xl border border-line">
      <AssetFileCard asset={asset} />
    </div>
  );
}

/**
 * A component of its own, so that the download service is asked for only when a file is shown.
 */
function FileDownloadButton({ asset }: { asset: Asset }) {
  const download = useSiteFileDownload();
  // Saves from `original_url`, not from the video or image address used for viewing. The result
  // isn't awaited, so the dialog stays usable and open meanwhile.
  const save = () => void download.saveAddress({ address: asset.original_url ?? '', name: asset.name ?? '' });

  return (
    <Button data-test="asset-output-download" onClick={save}>
      {ASSET_OUTPUT_DOWNLOAD_LABEL}
    </Button>
  );
}
