/*
 * Plays one clip in a modal and shows its frame size, its length and its prompt. The size and
 * length are read from the player once its metadata has loaded, so they appear after the dialog
 * has opened. Both copy controls use the same usePromptCopy.
 */
import { ClipPlayer } from '@velmora/app-shared/asset-picker/clip-player';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import {
  clipDurationText,
  CopyPromptButton,
  pictureSizeText,
  PreviewCloseButton,
  PreviewFact,
  PromptBox,
} from './preview-parts';
import { usePromptCopy } from './use-prompt-copy';

export interface VideoPreviewDialogProps {
  videoUrl: string;
  /**
   * A missing prompt counts as an empty one: no copy button, and a note in the prompt box.
   */
  prompt?: string;
  onClose(): void;
}

/** The dialog 查看影片. */
export function VideoPreviewDialog({ videoUrl, prompt = '', onClose }: VideoPreviewDialogProps) {
  const { copied, copy } = usePromptCopy(prompt);
  // The zeros keep both facts hidden until the metadata arrives. The length is shown only along
  // with a size: 1920 by 1080 with a duration of 65.4 gives both rows, with "1 分 5 秒", but with an
  // infinite duration only the size.
  const [{ width, height, duration }, setFacts] = useState({ width: 0, height: 0, duration: 0 });

  return (
    <ModalShell
      title="查看影片"
      widthClass="max-w-3xl"
      bodyClass="flex flex-col gap-4 p-4"
      closesOnBackdrop
      onClose={onClose}
      footer={<PreviewCloseButton onClose={onClose} />}
    >
      {prompt && <CopyPromptButton copied={copied} onCopy={() => void copy()} />}
      {videoUrl && (
        <ClipPlayer
          src={videoUrl}
          className="max-h-[60vh] w-full rounded-md bg-surface"
          onLoadedMetadata={({ currentTarget: clip }) =>
            setFacts({ width: clip.videoWidth, height: clip.videoHeight, duration: clip.duration })
          }
        />
      )}
      {width > 0 && height > 0 && (
        <div className="grid grid-cols-2 gap-4">
          <PreviewFact label="影片尺寸" value={pictureSizeText(width, height)} />
          {/* The length of a clip that was recorded in a browser may be unknown. */}
          {Number.isFinite(duration) && <PreviewFact label="影片長度" value={clipDurationText(duration)} />}
        </div>
      )}
      <PromptBox prompt={prompt} onCopy={() => void copy()} />
    </ModalShell>
  );
}
