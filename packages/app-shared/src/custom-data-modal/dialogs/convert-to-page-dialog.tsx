/*
 * Asks where a row should go when it becomes a page, and hands the answer to `onConvert` as one
 * pick. The dialog holds only the chosen parent and the tick; the conversion, its `busy` state and
 * its error belong to the caller. The pick carries a function for the pages rather than a list, so
 * the caller can read them when it needs them.
 */
import { ROW_CONVERT_WORDS } from '@velmora/core/custom-data/row-modal/row-dialog-words';
import type { RowConvertPick } from '@velmora/hooks/custom-data/row-dialogs/row-convert-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Button } from '@velmora/ui/button/button';
import { CheckboxWithNote } from '@velmora/ui/form/choices/checkbox-with-note';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { DocumentTreePicker } from '../../document/document-tree-picker';
import { usePickablePages } from '../../document/use-pickable-pages';

export interface ConvertToPageDialogProps {
  /** Whether the person may move the row to the 垃圾桶. */
  canDeleteRow: boolean;
  busy: boolean;
  error: string | null;
  /**
   * Called on the convert button. The dialog does not close itself here, so the caller must do
   * that or set `error`.
   */
  onConvert: (pick: RowConvertPick) => void;
  onClose: () => void;
}

/** The dialog for 轉為文件. It asks for the parent page, and whether the row is then moved to the 垃圾桶. */
export function ConvertToPageDialog({
  canDeleteRow,
  busy,
  error,
  onConvert,
  onClose,
}: ConvertToPageDialogProps) {
  const pickable = usePickablePages();
  // The pages may finish loading, or change, after the button was pressed. Reading through
  // `latest` avoids the list captured by the render in which the press happened.
  const latest = useLatest(pickable);
  // Gives null unless the pages are loaded, so that the caller can tell "not known" from an empty
  // list.
  const pagesNow = () => {
    const read = latest.read();
    return read.state === 'loaded' ? read.value : null;
  };
  // Null until a parent is picked. The convert button does not wait for a choice, so null can
  // reach `onConvert`.
  const [parentId, setParentId] = useState<string | null>(null);
  // Starts ticked if deletion is allowed. The state is read only as `canDeleteRow && isTicked`, so
  // if the permission is lost while the dialog is open, a tick left in the state cannot request a
  // deletion.
  const [isTicked, setTicked] = useState(canDeleteRow);

  return (
    <ModalShell
      title={ROW_CONVERT_WORDS.title}
      onClose={onClose}
      saving={busy}
      widthClass="max-w-md"
      bodyClass="flex flex-col gap-3 p-4"
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            {ROW_CONVERT_WORDS.cancel}
          </Button>
          <Button
            disabled={busy}
            data-test="row-convert"
            onClick={() =>
              onConvert({
                parentId,
                deleteRow: canDeleteRow && isTicked,
                pages: pagesNow,
              })
            }
          >
            {ROW_CONVERT_WORDS.convert}
          </Button>
        </>
      }
    >
      <StatusText>{ROW_CONVERT_WORDS.lead}</StatusText>
      <DocumentTreePicker pickable={pickable} value={parentId} onChange={setParentId} />
      <CheckboxWithNote
        title={ROW_CONVERT_WORDS.deleteRow}
        note={canDeleteRow ? ROW_CONVERT_WORDS.deleteNote : ROW_CONVERT_WORDS.keepNote}
        checked={canDeleteRow && isTicked}
        disabled={!canDeleteRow}
        onCheckedChange={setTicked}
      />
      {error && (
        <StatusText ref={bringIntoView} tone="error" role="alert">
          {error}
        </StatusText>
      )}
    </ModalShell>
  );
}
