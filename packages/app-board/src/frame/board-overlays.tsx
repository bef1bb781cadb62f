/*
 * Draws the dialogs of the board: the opened row, the box of a view and the making of a new one.
 * The row dialog takes its state from the stores, while the caller supplies viewBox and newView.
 * After a view is saved or deleted, the stores are passed on together with the result.
 */
import { PageRowModal } from '@velmora/app-shared/table-view/page-row-modal';
import { ViewMakingHost } from '@velmora/app-shared/table-view/making/view-making-host';
import type { ViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewBoxHost } from '@velmora/app-shared/table-view/view-box/view-box-host';
import { afterBoardViewDeleted, afterBoardViewSaved } from '@velmora/hooks/board/page/saved-board-view';
import { useBoard } from '../board-context';

/**
 * The loaders import the dialog code on demand and keep the same identity between renders.
 */
const loadViewBox = () => import('../view-box/board-view-box');
const loadMaking = () => import('../view-box/board-view-making');

/** Every dialog above the cards. */
export function BoardOverlays({ viewBox, newView }: Pick<ViewPage<'board'>, 'viewBox' | 'newView'>) {
  const { stores } = useBoard();
  return (
    <>
      <PageRowModal kind="board" rowBox={stores.rowBox} />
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
