/*
 * Renders a round create button and, while the new-row store is asking, a dialog that lets the
 * person pick one of the views. The click goes to the store's `start`, a picked view to `choose`
 * and closing to `dismiss`, so the state of the question is held by the store and not by this
 * component.
 */
import { TablePickerDialog } from '@velmora/app-shared/custom-data-modal/dialogs/table-picker-dialog';
import { NEW_ROW_WORDS } from '@velmora/core/board/cards/card-words';
import { loadedRead } from '@velmora/core/async/read';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { useBoardNewRowAsking, type BoardNewRow } from '@velmora/hooks/board/board-new-row';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';

export interface QuickCreateProps {
  /** The views in which a row can be created. */
  views: readonly BoardView[];
  projects: readonly PlaceProject[];
  /** The reason why no row can be created. */
  blockedBy: string | null;
  newRow: BoardNewRow;
}

/** The round button 新增資料, and its question 「選擇看板」. */
export function QuickCreate({ views, projects, blockedBy, newRow }: QuickCreateProps) {
  const isAsking = useBoardNewRowAsking(newRow);
  // Actions are taken from `getState()`, which subscribes to nothing; the hook above supplies the
  // flag that opens the question.
  const { start, choose, dismiss } = newRow.getState();
  // `blockedBy` counts only while `views` is empty. With one view or more, the button gets null
  // even if a reason is set.
  return (
    <>
      <CreateRoundButton
        label={NEW_ROW_WORDS.button}
        blockedBy={views.length === 0 ? blockedBy : null}
        data-test="new-note"
        onClick={() => start()}
      />
      {isAsking && (
        <TablePickerDialog
          title={NEW_ROW_WORDS.question}
          rows={loadedRead(views)}
          projects={projects}
          listLabel={NEW_ROW_WORDS.list}
          confirmLabel={NEW_ROW_WORDS.confirm}
          onPick={choose}
          onClose={dismiss}
        />
      )}
    </>
  );
}
