/*
 * Draws the square that stands for an asset during its upload, or after the upload failed.
 */
import { uploadingWords } from '@velmora/core/media-editor/asset/asset-upload-limits';
import { UPLOAD_FAILED_LABEL } from '@velmora/core/media-editor/asset/asset-words';
import { Icon } from '@velmora/ui/button/icon';

export interface UploadingAssetCardProps {
  status: 'uploading' | 'error';
  /** The progress in whole percent, once it is known. */
  progress?: number;
}

export function UploadingAssetCard({ status, progress }: UploadingAssetCardProps) {
  // A failure takes precedence, and any progress that was passed is ignored.
  if (status === 'error') {
    return (
      <div className="flex aspect-square flex-col items-center justify-center gap-1 bg-danger-wash text-danger-ink">
        <Icon name="error" className="text-xl" />
        {UPLOAD_FAILED_LABEL}
      </div>
    );
  }
  // Without a known progress, the words are left out and the bar has no width, so only the moving
  // band shows activity. A progress of 0 is known, so its words are shown. At 40, the bar covers
  // 40% of the width.
  return (
    <div
      aria-busy
      className="relative flex aspect-square items-center justify-center overflow-hidden bg-primary-wash text-primary-ink"
    >
      <div aria-hidden className="light-band absolute inset-0" />
      {progress !== undefined && <span className="relative">{uploadingWords(progress)}</span>}
      <div
        style={{ width: `${progress ?? 0}%` }}
        className="absolute bottom-0 left-0 h-1 bg-primary transition-[width] duration-300"
      />
      <div className="absolute inset-0 border border-ink/10" />
    </div>
  );
}
