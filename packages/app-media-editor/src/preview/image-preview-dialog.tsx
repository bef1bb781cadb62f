/*
 * Shows one picture in a modal with its pixel size and its prompt. The copy button and the prompt
 * box share one usePromptCopy, so a click on either makes the button show that the prompt was
 * copied. The size is not passed in but measured from the loaded image.
 */
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { type ReactNode, useState } from 'react';
import {
  CopyPromptButton,
  pictureSizeText,
  PreviewCloseButton,
  PreviewFact,
  PromptBox,
} from './preview-parts';
import { usePromptCopy } from './use-prompt-copy';

export interface ImagePreviewDialogProps {
  imageUrl: string;
  /**
   * If empty, the copy button is left out, while the prompt box stays and says that there is no
   * prompt.
   */
  prompt: string;
  onClose(): void;
  /** Buttons at the bottom of the dialog. */
  actions?: ReactNode;
}

/** The dialog 查看圖片. */
export function ImagePreviewDialog({ imageUrl, prompt, onClose, actions }: ImagePreviewDialogProps) {
  const { copied, copy } = usePromptCopy(prompt);
  // Zero means not measured yet. The size row stays hidden until onLoad sets both numbers, so it
  // is also absent if the picture fails to load.
  const [size, setSize] = useState({ width: 0, height: 0 });

  return (
    <ModalShell
      title="查看圖片"
      widthClass="max-w-2xl"
      bodyClass="flex flex-col gap-4 p-4"
      closesOnBackdrop
      onClose={onClose}
      footer={<PreviewCloseButton onClose={onClose} />}
    >
      {prompt && <CopyPromptButton copied={copied} onCopy={() => void copy()} />}
      {imageUrl && (
        <img
          src={imageUrl}
          alt="Preview"
          className="max-h-[60vh] w-full rounded-md bg-surface object-contain"
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            setSize({ width: naturalWidth, height: naturalHeight })
          }
        />
      )}
      {size.width > 0 && size.height > 0 && (
        <PreviewFact label="圖片尺寸" value={pictureSizeText(size.width, size.height)} />
      )}
      <PromptBox prompt={prompt} onCopy={() => void copy()} />
      {actions}
    </ModalShell>
  );
}
