/*
 * Lets the person choose size, format and compression for one picture, shows the estimated file
 * size and starts the download. The state is held behind `useDownloadChoices`. An opening begins
 * with the source and the filename, and the picture's own size is read in parallel and handed over
 * once it is known. A successful download closes the dialog, while a failed one leaves it open
 * with a message.
 */
import { formatFileSize } from '@velmora/core/media-editor/asset/asset-upload-limits';
import type { DownloadSource } from '@velmora/hooks/media-editor/download/download-choices-store';
import { useDownloadChoices } from '@velmora/hooks/media-editor/download/use-downloads';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { Spinner } from '@velmora/ui/status/spinner';
import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { CompressionChoice, FormatChoice, SizeBlock, SizeChoice, SizeInputs } from './download-choices';
import { DownloadFooter } from './download-footer';
import { readPictureSize } from '../picture/read-picture-size';

export interface DownloadOptionsDialogProps {
  open: boolean;
  source: DownloadSource;
  /** Its extension is replaced by that of the chosen format. */
  filename: string;
  onClose(): void;
}

/** The dialog 下載選項 for one picture. Each opening starts with its original size. */
export function DownloadOptionsDialog({ open, source, filename, onClose }: DownloadOptionsDialogProps) {
  const choices = useDownloadChoices();
  const { open: begin, close, follow, setNaturalSize, adjustHeight, adjustWidth } = choices;
  const mediaFiles = useMediaFiles();
  // Keeps `source` and `filename` out of the dependencies of the opening effect. Otherwise a new
  // filename would begin the opening again, whereas now it goes to `follow`.
  const latest = useLatest({ source, filename });
  // Set by a failed download and cleared by the next attempt or by cancelling.
  const [hasFailed, setHasFailed] = useState(false);

  // `begin` must run before the size arrives, because the size belongs to the opening that it
  // starts. Being a layout effect, this also runs before the effect below that calls `follow`.
  useLayoutEffect(() => {
    if (!open) return;
    const asked = latest.read();
    begin(asked.source, asked.filename);
    // Reading the size takes time, and the dialog may be closed meanwhile. If picture A is closed
    // and picture B opened before A's size arrives, the flag of A's opening is false and its size
    // is dropped, so B can't get it. Each run of the effect has a flag of its own.
    let isSameOpening = true;
    // Without a size nothing is set, and the choice of the original size keeps its label without
    // numbers.
    void readPictureSize(mediaFiles, asked.source).then((size) => {
      if (isSameOpening && size) setNaturalSize(size);
    });
    return () => {
      isSameOpening = false;
      close();
    };
  }, [open, latest, mediaFiles, begin, setNaturalSize, close]);
  useEffect(() => follow(source, filename), [follow, source, filename]);

  // The refs are crossed on purpose: a finished edit of the width adjusts the height, and the
  // other way round. `useMemo` keeps each ref the same between renders, because React detaches and
  // attaches a ref again when it is a new function, which would happen at every letter.
  const widthRef = useMemo(() => listenToChange(adjustHeight), [adjustHeight]);
  const heightRef = useMemo(() => listenToChange(adjustWidth), [adjustWidth]);

  // The old message is removed first, so it doesn't stay next to a running second attempt. When
  // the download gives a reason in `refusal`, that is shown instead of the general message.
  async function download(): Promise<void> {
    setHasFailed(false);
    if (await choices.download()) onClose();
    else setHasFailed(true);
  }
  // The component can stay mounted while it is closed, so the failure is cleared here. Otherwise
  // the next opening would begin with the old message.
  const cancel = () => {
    setHasFailed(false);
    onClose();
  };

  if (!open) return null;
  // For SVG the size, the compression and the estimate are all hidden. A custom size that was
  // picked before isn't reset here, so its block comes back when another format is chosen.
  const isConverted = choices.format !== 'svg';
  return (
    <ModalShell
      title="下載選項"
      widthClass="max-w-md"
      bodyClass="space-y-5 p-4"
      // Closing the dialog asks no question, because its few options are quickly chosen again.
      handlesTypedText
      onClose={() => !choices.downloading && cancel()}
      footer={
        <DownloadFooter
          startLabel="下載"
          isDownloading={choices.downloading}
          onCancel={cancel}
          onStart={() => void download()}
        />
      }
    >
      {isConverted && (
        <SizeChoice
          value={choices.sizeKind}
          naturalSize={choices.naturalSize}
          onChange={(sizeKind) => choices.choose({ sizeKind })}
        />
      )}
      <SizeBlock isShown={isConverted && choices.sizeKind === 'custom'}>
        <SizeInputs
          width={choices.width}
          height={choices.height}
          onWidth={(width) => choices.choose({ width })}
          onHeight={(height) => choices.choose({ height })}
          widthRef={widthRef}
          heightRef={heightRef}
        />
        <CheckRow checked={choices.keepShape} onCheckedChange={(keep) => choices.setKeepShape(keep === true)}>
          自動維持原始比例
        </CheckRow>
      </SizeBlock>
      <FormatChoice
        value={choices.format}
        offersSvg={choices.offersSvg}
        onChange={(format) => choices.choose({ format })}
      />
      {isConverted && (
        <>
          <CompressionChoice value={choices.level} onChange={(level) => choices.choose({ level })} />
          <div className="flex items-center justify-between rounded-md border border-line bg-surface-4 px-3 py-2">
            <span className="text-muted">預估檔案大小</span>
            <span className="flex items-center gap-2">
              {choices.estimating && <Spinner size="3.5" tone="quiet" />}
              {choices.estimating
                ? '計算中...'
                : choices.estimate === null
                  ? '--'
                  : formatFileSize(choices.estimate)}
            </span>
          </div>
        </>
      )}
      {hasFailed && (
        <StatusText ref={bringIntoView} tone="error" role="alert">
          {choices.refusal ?? '沒有下載成功，請再試一次。'}
        </StatusText>
      )}
    </ModalShell>
  );
}

/**
 * React's `onChange` is called for each letter. The browser's own event comes once, when the input is left or Enter is
 * pressed.
 */
const listenToChange = (handle: () => void) => (box: HTMLInputElement | null) => {
  // The inputs come and go with `SizeBlock`, so the listener is added through a ref and not in an
  // effect of the dialog, which wouldn't run again when they appear.
  box?.addEventListener('change', handle);
  // React calls this when the input is removed or gets another ref, so no listener is left with an
  // outdated `handle`.
  return () => box?.removeEventListener('change', handle);
};
