/*
 * Draws a picture during its upload, in two stages. Until the preview is read, the frame holds
 * just the spinner; afterwards it holds the picture, with a cover on top while `uploading` is
 * true. Both stages share `Progress`, which adds the words for the progress once a number is
 * known.
 */
import { cn } from '@velmora/core/look/cn';
import { uploadingWords } from '@velmora/core/media-editor/asset/asset-upload-limits';
import { Spinner } from '@velmora/ui/status/spinner';

export interface UploadingPictureTileProps {
  name: string;
  /** Null until the preview has been read. */
  preview: string | null;
  uploading: boolean;
  progress?: number | null;
  sizeClass?: string;
  busyTestId?: string;
}

/** A picture that is being uploaded as an asset. */
export function UploadingPictureTile({
  name,
  preview,
  uploading,
  progress = null,
  sizeClass = 'size-16',
  busyTestId = 'uploading-picture',
}: UploadingPictureTileProps) {
  // `relative` makes the frame the positioned parent that `UploadingCover` needs.
  const frameClass = cn('relative overflow-hidden rounded-md border border-line bg-surface', sizeClass);
  // There is no `img` element yet, so the frame itself takes the role and the name. The spinner
  // also turns when nothing is uploading, because the preview is still being read.
  if (preview === null) {
    return (
      <div role="img" aria-label={name} aria-busy={uploading} className={cn(frameClass, COLUMN_CLASS)}>
        <Progress progress={uploading ? progress : null} />
      </div>
    );
  }
  return (
    <div aria-busy={uploading} className={frameClass}>
      <img src={preview} alt={name} className="size-full object-cover" />
      {uploading && <UploadingCover progress={progress} testId={busyTestId} />}
    </div>
  );
}

export interface UploadingCoverProps {
  /**
   * Null means that the progress is unknown, and the spinner stands alone. 0 is a known value and
   * is put into words.
   */
  progress: number | null;
  testId?: string;
  className?: string;
}

/** Covers an upload with its progress. Its parent must be positioned. */
export function UploadingCover({ progress, testId, className }: UploadingCoverProps) {
  return (
    <div data-test={testId} className={cn('absolute inset-0 bg-surface-3/60', COLUMN_CLASS, className)}>
      <Progress progress={progress} />
    </div>
  );
}

function UploadingPercent({ progress }: { progress: number }) {
  return (
    <span className="text-center text-[10px]/3 whitespace-nowrap text-ink">{uploadingWords(progress)}</span>
  );
}

const COLUMN_CLASS = 'flex flex-col items-center justify-center gap-1';

function Progress({ progress }: { progress: number | null }) {
  return (
    <>
      <Spinner size="4" tone="quiet" />
      {progress !== null && <UploadingPercent progress={progress} />}
    </>
  );
}
