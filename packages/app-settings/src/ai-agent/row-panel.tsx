import type { PanedTab } from '@velmora/core/ai-agent/settings-panes';
import {
  DELETE_LABEL,
  GOT_IT_LABEL,
  OPEN_LIST_LABEL,
} from '@velmora/core/ai-agent/settings/lists/list-words';
import type { RowTypes } from '@velmora/hooks/ai-agent/settings/forms/row-panel-store';
import { useFormKey } from '@velmora/hooks/ai-agent/settings/forms/use-form-key';
import type { RowBinding } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { Fragment, useEffect, useRef, type ReactNode } from 'react';
import { useStore } from 'zustand';

export interface RowPanelProps<T extends RowTypes, List extends PanedTab> {
  binding: RowBinding<T, List>;
  title: string;
  /** The buttons in the header. */
  actions?: ReactNode;
  emptyWords: string;
  /** The button that is shown if no row is open. Null if the person may not create one. */
  create?: { label: string; onClick(): void; testId?: string } | null;
  deleteQuestion: { title: string; message: string };
  /** For a list that shows a message after a delete. */
  deletedNote?: { title: string; messageOf(answer: T['deleted']): string; testId?: string };
  onOpenMobileSidebar(): void;
  /** The form. It has a new key for each row, and is not mounted if none is open. */
  children: ReactNode;
}

/** The panel beside a settings list: its header, the open row's form, and the dialogs for deleting it. */
export function RowPanel<T extends RowTypes, List extends PanedTab>({
  binding: { subject, panel, reports },
  title,
  actions,
  emptyWords,
  create,
  deleteQuestion,
  deletedNote,
  onOpenMobileSidebar,
  children,
}: RowPanelProps<T, List>) {
  const deleteAsked = useStore(panel, (state) => state.deleteAsked);
  const deleted = useStore(panel, (state) => (deletedNote ? state.deletedNote : null));
  const formKey = useFormKey(
    subject,
    useStore(panel, (state) => state.madeId),
  );
  const emptyPanel = useFocusAfterDelete(subject.kind === 'none' && !deleted);
  const { confirmDelete, cancelDelete, closeDeletedNote } = panel.getState();

  return (
    <>
      <div className="flex h-12 shrink-0 items-center gap-2 border-b border-line px-4 @max-3xl:pl-2">
        <IconButton label={OPEN_LIST_LABEL} onClick={onOpenMobileSidebar} className="@3xl:hidden">
          <Icon name="menu" />
        </IconButton>
        <h2 className="min-w-0 flex-1 truncate text-base font-semibold">{title}</h2>
        {actions}
      </div>
      {subject.kind === 'none' ? (
        <div ref={emptyPanel} className="m-auto flex flex-col items-center gap-3 p-6 text-center">
          <StatusText>{emptyWords}</StatusText>
          {create && (
            <Button variant="outline" data-test={create.testId} onClick={() => create.onClick()}>
              {create.label}
            </Button>
          )}
        </div>
      ) : (
        <Fragment key={formKey}>{children}</Fragment>
      )}
      <ConfirmDialog
        {...deleteQuestion}
        open={deleteAsked}
        danger
        confirmLabel={DELETE_LABEL}
        onConfirm={() => void confirmDelete(reports)}
        onCancel={cancelDelete}
      />
      {deleted && deletedNote && (
        <ConfirmDialog
          open
          title={deletedNote.title}
          message={deletedNote.messageOf(deleted.answer)}
          confirmLabel={GOT_IT_LABEL}
          onConfirm={closeDeletedNote}
          onCancel={closeDeletedNote}
          testId={deletedNote.testId}
        />
      )}
    </>
  );
}

/** Deleting the row unmounts the focused form. The button of the empty panel then gets the focus. */
function useFocusAfterDelete(isEmpty: boolean) {
  const panel = useRef<HTMLDivElement>(null);
  const hadForm = useRef(false);
  useEffect(() => {
    if (isEmpty && hadForm.current && !focusIsHeld()) panel.current?.querySelector('button')?.focus();
    hadForm.current = !isEmpty;
  }, [isEmpty]);
  return panel;
}
