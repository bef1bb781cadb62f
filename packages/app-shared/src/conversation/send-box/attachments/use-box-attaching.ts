import type { ChatAttach } from '@velmora/core/conversation/send-box/chat-attach';
import { type ClipboardEvent, type ReactNode, useEffect } from 'react';
import { useAssetPickerBox } from '../../../asset-picker/use-asset-picker-box';
import { type SendBoxAttachments, useSendBoxAttachments } from './use-send-box-attachments';

export interface BoxAttaching extends SendBoxAttachments {
  /** How many more attachments fit. */
  room: number;
  pickerBox: ReactNode;
  attachFromPicker: () => Promise<void>;
  handlePaste: (event: ClipboardEvent) => void;
}

/** The two ways to attach a file to a send box: the paperclip and pasting. */
export function useBoxAttaching(
  attach: ChatAttach,
  attachBlockedBy?: string | null,
  keptPlace: string | null = null,
): BoxAttaching {
  const { uploads, attachments } = useSendBoxAttachments(keptPlace);
  const { ask, close, box } = useAssetPickerBox();
  const room = attachments.roomLeft();

  useEffect(() => {
    if (attachBlockedBy) close();
  }, [attachBlockedBy, close]);

  return {
    uploads,
    attachments,
    room,
    pickerBox: box,

    async attachFromPicker() {
      const answer = await ask({ ...attach.request, most: room, room }, attach.accept);
      if (!answer) return;
      attachments.clearError();
      if (answer.kind === 'assets') attachments.addAssets(answer.assets);
      else await attachments.addFiles(answer.files);
    },

    handlePaste(event) {
      const { clipboardData } = event;
      const items = isCopiedText(clipboardData) ? [] : [...clipboardData.items];
      const fileItems = items.filter(({ kind }) => kind === 'file');
      // The clipboard also contains the name of a copied file as text, which must not be pasted.
      if (fileItems.length > 0) event.preventDefault();
      if (!attachBlockedBy) void attachments.addFiles(fileItems.flatMap((item) => item.getAsFile() ?? []));
    },
  };
}

/** Office programs add a picture to copied text or cells, which must not be attached. */
function isCopiedText(clipboard: DataTransfer): boolean {
  const hasText = (html: string) =>
    new DOMParser().parseFromString(html, 'text/html').body.textContent.trim() !== '';
  return clipboard.getData('text/plain').trim() !== '' && hasText(clipboard.getData('text/html'));
}
