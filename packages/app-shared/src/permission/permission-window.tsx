/*
 * Shows the permission panel in a modal window and ties it to reading, saving and moving.
 * `usePermissionWindow` owns the draft and the save; this component gives it the toast for late
 * refusals and draws its state. Saving a changed place does not send at once: `waiting` is set,
 * `MoveConfirm` asks, and `confirmMove` or `cancelMove` continues from there.
 */
import type { MoveSection } from '@velmora/core/permission/move-words';
import { formPermissionChanged } from '@velmora/core/permission/permission-draft';
import type { NoneWords } from '@velmora/core/async/read';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import {
  usePermissionWindow,
  type PermissionWindowInput,
} from '@velmora/hooks/permission/use-permission-window';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { SaveButton } from '../question/save-button';
import { useRefusalToast } from '../toast/use-refusal-toast';
import { MoveConfirm } from './move-confirm';
import { PermissionPanel } from './permission-panel';
import { PermissionSaveError } from './permission-save-error';

export interface MoveWords {
  sections: readonly MoveSection[];
  none?: NoneWords | null;
  /**
   * Gets the draft as well as the destination, so the line can depend on either.
   */
  listLine: (draft: PermissionDraftState, destination: string) => string;
}

/**
 * `onRefusedLate` is left out because the window supplies it itself.
 */
export interface PermissionWindowProps extends Omit<PermissionWindowInput, 'onRefusedLate'> {
  title: string;
  testName: string;
  emptyNote: NoneWords;
  placeNote?: string;
  takesPeople?: boolean;
  move: MoveWords;
}

/** The 權限 window of an item that has no settings form. */
export function PermissionWindow({
  title,
  testName,
  emptyNote,
  placeNote,
  takesPeople,
  move,
  ...input
}: PermissionWindowProps) {
  const tell = useRefusalToast();
  const { draft, maySave, saving, error, waiting, save, confirmMove, cancelMove } = usePermissionWindow({
    ...input,
    // A refusal that arrives after closing has no window to appear in, so it goes to a toast that
    // begins with the title, such as 「權限」：專案已經滿了。
    onRefusedLate: (words) => tell(lateRefusalOf(title, words)),
  });
  // Drops the click event, so the caller's `onClose` gets no argument.
  const close = () => input.onClose();

  // Without the right to save, or after a failed read, closing is all that is offered.
  const footer = maySave ? (
    <>
      <Button variant="outline" data-test="permission-window-cancel" onClick={close}>
        取消
      </Button>
      <SaveButton saving={saving} data-test="permission-window-save" onClick={() => void save()} />
    </>
  ) : (
    <Button variant="outline" data-test="permission-window-close" onClick={close}>
      關閉
    </Button>
  );

  // The error stays inside the window below the panel, so the user can correct the form and save
  // again.
  return (
    <ModalShell
      title={title}
      unsaved={formPermissionChanged(draft)}
      onClose={close}
      saving={saving}
      widthClass="max-w-2xl"
      footer={footer}
    >
      <div data-test={testName}>
        <PermissionPanel
          draft={draft}
          emptyNote={emptyNote}
          placeNote={placeNote}
          takesPeople={takesPeople}
        />
      </div>
      {waiting && (
        <MoveConfirm
          question={waiting.question}
          sections={move.sections}
          none={move.none}
          listLine={move.listLine(draft, waiting.question.destination)}
          onCancel={cancelMove}
          onConfirm={() => void confirmMove()}
        />
      )}
      <PermissionSaveError error={error} />
    </ModalShell>
  );
}
