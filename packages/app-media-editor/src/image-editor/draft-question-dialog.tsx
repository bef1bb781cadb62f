/*
 * Asks which version of a design to keep while the store holds a `draftQuestion`. The dialog has
 * no open state of its own, so it disappears only when that question becomes null in the store.
 */
import type { EditFilePersistence } from '@velmora/hooks/media-editor/image-editor/edit-file-persistence';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

export interface DraftQuestionDialogProps {
  store: ImageEditorStore;
  /**
   * Both methods are passed on as plain callbacks, so they must work without being called on their
   * object. `keepSiteVersion` sits in the place of cancelling, but it is a real answer and not a
   * way to postpone the choice.
   */
  persistence: Pick<EditFilePersistence, 'keepDraftEdit' | 'keepSiteVersion'>;
}

/** Both answers change the design, so the dialog can only be closed by choosing one. */
export function DraftQuestionDialog({ store, persistence }: DraftQuestionDialogProps) {
  const isAsked = useImageEditorStore(store, ({ draftQuestion }) => draftQuestion !== null);
  return (
    <ConfirmDialog
      open={isAsked}
      mustAnswer
      startsOnConfirm
      title="這個設計在其他地方有較新的版本"
      message="這個瀏覽器保留了尚未儲存到網站的編輯，但網站上的設計在這之後已經有新的版本。請選擇要保留哪一份。"
      confirmLabel="保留這個瀏覽器的編輯"
      cancelLabel="使用網站上的版本"
      onConfirm={persistence.keepDraftEdit}
      onCancel={persistence.keepSiteVersion}
    >
      <p className="text-xs text-muted">
        選擇「保留這個瀏覽器的編輯」時，它會儲存為最新的版本，網站上原本的版本仍會留在「版本歷史」。選擇「使用網站上的版本」時，這個瀏覽器保留的編輯會被捨棄，無法復原。
      </p>
    </ConfirmDialog>
  );
}
