/*
 * Shows the settings dialog of the view being edited, whose code is loaded on demand. The dialog
 * appears once the view, its table and the loaded code are all there. What it reports as saved,
 * deleted or published is handed on to the board's stores and the view list.
 */
import { useOpenedOn } from '@velmora/app-shared/table-view/use-opened-on';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { pickedTableOf } from '@velmora/core/table-view/picked-views';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { afterBoardViewDeleted, afterBoardViewSaved } from '@velmora/hooks/board/page/saved-board-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { putSavedViewInList } from '@velmora/hooks/table-view/view-list';
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import { useBoard } from '../board-context';

/**
 * The import sits in a function, so the module is requested when this is called and not when the
 * board loads.
 */
const loadBox = () => import('./board-view-box');

/** The settings of the view that the address names. */
export function BoardViewBoxHost({ box }: { box: ViewSettingBox<BoardView> }) {
  const { stores } = useBoard();
  const { viewBeingEdited: view, openTab, close } = box;
  const table = useOpenedOn(pickedTableOf(view, useTableListTables(stores.tableList)), view?.id ?? null);
  const late = useLatePart(loadBox, view !== null, close);
  if (!late || !view || !table) return null;
  // The `key` mounts a new dialog for another view, so that no unsaved state passes from one view
  // to the next.
  return (
    <late.BoardViewBox
      key={view.id}
      view={view}
      table={table}
      openTab={openTab}
      onClose={close}
      onSaved={(...saved) => void afterBoardViewSaved(stores, ...saved)}
      onDeleted={(deleted) => afterBoardViewDeleted(stores, deleted)}
      onPublished={(published) => putSavedViewInList(stores.queryClient, 'board', published)}
    />
  );
}
