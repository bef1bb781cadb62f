import { PageRowModal } from '@velmora/app-shared/table-view/page-row-modal';
import { ViewMakingHost } from '@velmora/app-shared/table-view/making/view-making-host';
import type { ViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewBoxHost } from '@velmora/app-shared/table-view/view-box/view-box-host';
import { afterBoardViewDeleted, afterBoardViewSaved } from '@velmora/hooks/board/page/saved-board-view';
import { useBoardOpenRow } from '@velmora/hooks/board/use-board';
import { useStore } from 'zustand';
import { useBoard } from '../board-context';

const loadViewBox = () => import('../view-box/board-view-box');
const loadMaking = () => import('../view-box/board-view-making');

/** Every dialog above the cards. */
export function BoardOverlays({ viewBox, newView }: Pick<ViewPage<'board'>, 'viewBox' | 'newView'>) {
  const { stores } = useBoard();
  return (
    <>
      <OpenRow />
      <ViewBoxHost
        kind="board"
        box={viewBox}
        load={loadViewBox}
        onSaved={(...saved) => void afterBoardViewSaved(stores, ...saved)}
        onDeleted={(deleted) => afterBoardViewDeleted(stores, deleted)}
      />
      <ViewMakingHost {...newView} load={loadMaking} />
    </>
  );
}

function OpenRow() {
  const { stores } = useBoard();
  const { rowBox, cards } = stores;
  const row = useBoardOpenRow(stores);
  const view = useStore(rowBox.store, ({ openView }) => openView);
  const openCount = useStore(rowBox.store, (state) => state.openCount);
  const overrides = useStore(rowBox.store, ({ draftOverrides }) => draftOverrides);

  return (
    <PageRowModal
      kind="board"
      rowBox={rowBox.store}
      onLinkedRowSaved={cards.applySave}
      box={
        row && {
          boxKey: openCount,
          row,
          view,
          overrides,
          // The count identifies this dialog. If its saves end late, it must not close one that was opened since.
          onClose: () => rowBox.close(openCount),
          onUpdated: (fresh) => rowBox.updated(fresh, openCount),
          onTogglePin: () => void rowBox.modal.togglePin(),
          onArchive: rowBox.modal.archive,
          onUnarchive: rowBox.modal.unarchive,
          onTrash: rowBox.modal.trash,
        }
      }
    />
  );
}
