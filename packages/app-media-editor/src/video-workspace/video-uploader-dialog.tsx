/*
 * Chooses the picker that fits the opened slot: the clip dialog for 'video', the image modal for
 * either frame. Both get the same limits and the same way to close.
 */
import type { PicturePick } from '@velmora/core/media-editor/picture-pick';
import type { UploaderTarget } from '@velmora/core/media-editor/video-workspace/frame-slots';
import { ImageUploaderModal } from '../picture/image-uploader-modal';
import { ClipUploaderDialog } from './clip-uploader-dialog';

export interface VideoUploaderDialogProps {
  target: UploaderTarget;
  /**
   * `current` is what the slot already counts against `max`; both numbers are worked out by the
   * parent.
   */
  limits: { max: number; current: number };
  onPickPictures(picks: PicturePick[]): void;
  onPickClips(clips: File[]): void;
  onClose(): void;
}

/** The dialog in which a first or last frame, or reference clips, are picked. */
export function VideoUploaderDialog({
  target,
  limits,
  onPickPictures,
  onPickClips,
  onClose,
}: VideoUploaderDialogProps) {
  // Just one of the two pick callbacks is wired up for a given target, so the parent can rely on
  // pictures never arriving for 'video'.
  return target === 'video' ? (
    <ClipUploaderDialog limits={limits} onPick={onPickClips} onClose={onClose} />
  ) : (
    <ImageUploaderModal
      maxImages={limits.max}
      currentCount={limits.current}
      hidesAssetsWithoutPicture
      onPick={onPickPictures}
      onClose={onClose}
    />
  );
}
