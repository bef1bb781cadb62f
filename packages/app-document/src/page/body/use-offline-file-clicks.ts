import type { Editor } from '@tiptap/core';
import { MIDDLE_BUTTON } from '@velmora/editor/content-editor/editor-press';
import { FILE_ANCHOR } from '@velmora/editor/nodes/block-anchors';
import type { Notify } from '@velmora/hooks/document/actions/page-notice';
import { type RootRef, useCapturedPresses } from './use-captured-presses';

/** The files of a body are not stored on the device, so offline a press on one only shows a message. */
export function useOfflineFileClicks(
  editor: Editor | null,
  rootRef: RootRef,
  online: boolean,
  notify: Notify,
): void {
  useCapturedPresses(editor, rootRef, (anchor, { button }) => {
    if (online || button > MIDDLE_BUTTON || !anchor.matches(FILE_ANCHOR)) return false;
    notify('目前離線，連線後才能下載這個檔案。');
    return true;
  });
}
