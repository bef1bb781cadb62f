/*
 * Asks for confirmation before a design is deleted. Confirming marks the dialog as busy and starts
 * the deletion, and the owner is asked to close the dialog when the returned promise fulfils.
 */
import type { EditFileRow } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { editFileName } from '@velmora/core/media-editor/image-editor/edit-file-words';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useState } from 'react';

export interface DeleteDesignQuestionProps {
  file: EditFileRow;
  onDelete(): Promise<unknown>;
  onClose(): void;
}

export function DeleteDesignQuestion({ file, onDelete, onClose }: DeleteDesignQuestionProps) {
  const [isDeleting, setDeleting] = useState(false);
  return (
    <ConfirmDialog
      open
      danger
      busy={isDeleting}
      title="確認刪除"
      message={`確定要刪除設計「${editFileName(file)}」嗎？此操作無法復原。`}
      confirmLabel={isDeleting ? '刪除中...' : '確認刪除'}
      onCancel={onClose}
      onConfirm={() => {
        setDeleting(true);
        // The value of the promise is ignored, so a deletion that answers nothing closes the
        // dialog as well.
        void onDelete().then(onClose);
      }}
    />
  );
}
