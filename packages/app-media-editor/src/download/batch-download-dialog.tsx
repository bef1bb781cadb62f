/*
 * Lets the person download several assets with one shared choice of size, format and compression,
 * and shows the progress. The choices, the assets to download and the progress live behind
 * `useBatchDownload`: an opening hands it the current assets, later changes of the list go to
 * `follow`, and each control writes back through `choose`. When a download has finished, its
 * result goes to `onDownloaded` first and the dialog is closed after that.
 */
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { SVG_TYPE } from '@velmora/core/media-editor/media-file-kinds';
import type { SavedAssets } from '@velmora/hooks/media-editor/download/save-assets';
import { useBatchDownload } from '@velmora/hooks/media-editor/download/use-downloads';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useEffect, useLayoutEffect } from 'react';
import { CompressionChoice, FormatChoice, SizeBlock, SizeChoice, SizeInputs } from './download-choices';
import { DownloadFooter } from './download-footer';

export interface BatchDownloadDialogProps {
  open: boolean;
  /** In the order of the list. */
  assets: readonly Asset[];
  /** The number of selected assets that are not in the list any more. They stay selected. */
  notListed: number;
  /**
   * Asks the owner to set `open` to false. The dialog doesn't hide itself.
   */
  onClose(): void;
  /**
   * Called just before `onClose`, while the dialog is still open. It isn't called when there was
   * nothing to download.
   */
  onDownloaded(outcome: SavedAssets): void;
}

/** The dialog 批量下載. Keep it mounted while it is closed, so that it remembers the last choices. */
export function BatchDownloadDialog({
  open,
  assets,
  notListed,
  onClose,
  onDownloaded,
}: BatchDownloadDialogProps) {
  const choices = useBatchDownload();
  const { open: begin, close, follow, choose, downloading } = choices;
  // Lets the opening effect read the current assets without depending on them. With `assets` among
  // its dependencies, each new list would close the opening and begin another one.
  const latest = useLatest(assets);

  // A layout effect runs before the browser paints, so `begin` has been called before the person
  // sees the dialog. Its cleanup calls `close` when `open` turns false and also when the component
  // is unmounted while open.
  useLayoutEffect(() => {
    if (!open) return;
    begin(latest.read());
    return close;
  }, [open, latest, begin, close]);
  // Runs after the layout effect above, so on an opening `begin` comes before `follow`. It also
  // runs for a changed list while the dialog is closed.
  useEffect(() => follow(assets), [follow, assets]);

  async function download(): Promise<void> {
    if (choices.assets.length === 0) return;
    onDownloaded(await choices.download());
    onClose();
  }

  // This has to stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!open) return null;
  // Counted from the assets held by the hook and not from the `assets` prop, so the text and the
  // progress bar speak of what `download` works on. With 3 of 12 done, the bar is 25% wide. The
  // division by `count` is reached only while downloading, and `download` returns early for zero
  // assets.
  const count = choices.assets.length;
  return (
    <ModalShell
      title="批量下載"
      widthClass="max-w-md"
      bodyClass="space-y-5 p-4"
      // Closing the dialog asks no question, because the next opening shows the same size and format.
      handlesTypedText
      onClose={() => {
        // Requests to close from the shell are ignored during a download. The footer disables its
        // cancel button for the same time.
        if (!downloading) onClose();
      }}
      footer={
        <DownloadFooter
          startLabel="開始下載"
          isDownloading={downloading}
          onCancel={onClose}
          onStart={() => void download()}
        />
      }
    >
      <div className="space-y-1">
        <p>{`將下載 ${count} 個資源`}</p>
        {notListed > 0 && (
          <StatusText tone="warning" size="xs">
            {`另外選取的 ${notListed} 個不在目前的篩選中，不會下載`}
          </StatusText>
        )}
        {choices.assets.some(({ type }) => type !== 'image') && (
          <p className="text-xs text-muted">以下選項只用於圖片，影片和檔案會以原始檔下載</p>
        )}
      </div>
      <SizeChoice
        value={choices.sizeKind}
        naturalSize={null}
        disabled={downloading}
        onChange={(sizeKind) => choose({ sizeKind })}
      />
      <SizeBlock isShown={choices.sizeKind === 'custom'}>
        <SizeInputs
          width={choices.width}
          height={choices.height}
          disabled={downloading}
          onWidth={(width) => choose({ width })}
          onHeight={(height) => choose({ height })}
        />
        <p className="text-xs text-muted">圖片將自動縮放並裁切至指定尺寸</p>
      </SizeBlock>
      <div className="space-y-1">
        <FormatChoice
          value={choices.format}
          offersSvg={false}
          disabled={downloading}
          onChange={(format) => choose({ format: format === 'jpeg' ? 'jpeg' : 'png' })}
        />
        {choices.assets.some(({ mime_type }) => mime_type === SVG_TYPE) && (
          <CheckRow
            checked={choices.keepSvgOriginal}
            disabled={downloading}
            onCheckedChange={(keep) => choose({ keepSvgOriginal: keep === true })}
          >
            SVG 資源下載原始檔
          </CheckRow>
        )}
      </div>
      <CompressionChoice
        value={choices.level}
        disabled={downloading}
        onChange={(level) => choose({ level })}
      />
      {downloading && (
        <div className="space-y-2">
          <div className="flex justify-between">
            <span className="text-muted">下載進度</span>
            <span>{`${choices.progress} / ${count}`}</span>
          </div>
          <div
            role="progressbar"
            aria-label="下載進度"
            aria-valuemax={count}
            aria-valuenow={choices.progress}
            className="h-2 overflow-hidden rounded-full bg-surface-press"
          >
            <div
              style={{ width: `${(choices.progress / count) * 100}%` }}
              className="h-full rounded-full bg-primary transition-[width] duration-300"
            />
          </div>
        </div>
      )}
    </ModalShell>
  );
}
