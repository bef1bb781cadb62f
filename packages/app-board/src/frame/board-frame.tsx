/*
 * Puts together the whole board page: the shell with heading and sidebar, the dialogs, and the
 * toolbar above the cards. BoardFrame collects the state of address, connection, filter and lists,
 * and passes it down as props. useBoardVisit starts the reading and the live updates for the same
 * stores. The settling flag of the address links the two: the first cards, the views kept on
 * screen and the frame state all depend on it.
 */
import { useEffect } from 'react';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import { ListsFailed, useListsFailed } from '@velmora/app-shared/table-view/lists-failed';
import { OfflineViewBanner } from '@velmora/app-shared/table-view/offline-view-banner';
import { PageDialogs } from '@velmora/app-shared/table-view/page-dialogs';
import { useLiveSources } from '@velmora/app-shared/table-view/use-live-sources';
import { useViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewSettingsButton } from '@velmora/app-shared/table-view/view-settings-button';
import { VIEWS_READ_FAILED } from '@velmora/core/board/board-frame-state';
import { boardNameOf } from '@velmora/core/board/board-words';
import { inSidebarOrder } from '@velmora/core/table-view/picked-views';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { viewSettingsLabel } from '@velmora/core/table-view/view-words';
import type { BoardStores } from '@velmora/hooks/board/board-stores';
import { startBoard, useFirstCards, useLiveBoard } from '@velmora/hooks/board/page/board-live';
import { afterBoardViewDeleted, afterBoardViewSaved } from '@velmora/hooks/board/page/saved-board-view';
import { useBoardFrameState, useBoardRowFilter, useShownBoards } from '@velmora/hooks/board/use-board';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { BoardToolbar } from '../bar/board-toolbar';
import { useBoard } from '../board-context';
import { BoardSidebar } from '../sidebar/board-sidebar';
import { BoardCardsArea } from './board-cards-area';
import { BOARD_FRAME_SHAPE } from './board-frame-shape';

/**
 * The dialog code is imported when the loader is called, not with the frame. Both loaders are
 * defined outside the component, so they stay the same functions on each render.
 */
const loadViewBox = () => import('../view-box/board-view-box');
const loadViewMaking = () => import('../view-box/board-view-making');

export function BoardFrame() {
  const { stores, startAnew } = useBoard();
  const { online } = useWorkspaceConnectivity();
  const offline = !online;
  const { currentUser } = useWorkspacePage().pageData;
  // If it is true, ListsFailed takes the place of toolbar and cards, and the shell gets no
  // heading. The sidebar stays and is told about the failure.
  const failed = useListsFailed(stores.lists);
  const rowFilter = useBoardRowFilter(stores, currentUser);
  // Without an active view, the heading is worked out from an empty list, even if shownViews holds
  // some.
  const hasPick = useActiveViewIds(stores.pick).length > 0;

  // The filter action is read once per render with getState, so changes of the pick store do not
  // draw the frame again through this line.
  const page = useViewPage('board', stores, stores.pick.getState().setViewFilter);
  const { address, viewBox, newView } = page;
  const { settling } = address;
  useBoardVisit(stores, settling);

  // The frame state also takes the number of filters, so rowFilter has to be worked out before it.
  const frame = useBoardFrameState(stores, { settling, filterCount: rowFilter.count });
  const { shownViews } = frame;
  // Until the view list has data, this is an empty list, and inSidebarOrder has to sort without
  // projects.
  const projects = useViewList('board').data?.projects ?? [];

  // Spreading false adds no props, so after a failure the heading is absent rather than empty. The
  // offline banner stands outside the choice below it and is drawn in both cases.
  return (
    <MainShell
      {...BOARD_FRAME_SHAPE}
      {...(!failed && { heading: boardNameOf(hasPick ? shownViews : []) })}
      sidebar={
        <BoardSidebar
          settling={settling}
          failed={failed}
          offline={offline}
          newRow={frame}
          onNewView={newView.making.openSourceChoice}
        />
      }
      overlays={
        <PageDialogs
          kind="board"
          stores={stores}
          page={page}
          loadViewBox={loadViewBox}
          loadViewMaking={loadViewMaking}
          onSaved={(...saved) => void afterBoardViewSaved(stores, ...saved)}
          onDeleted={(deleted) => afterBoardViewDeleted(stores, deleted)}
        />
      }
    >
      <OfflineViewBanner kind="board" viewIds={shownViews.map(({ id }) => id)} />
      {failed ? (
        <ListsFailed line={VIEWS_READ_FAILED} startAnew={startAnew} />
      ) : (
        <>
          <BoardToolbar
            offline={offline}
            rowFilter={rowFilter}
            settings={
              <ViewSettingsButton
                label={viewSettingsLabel(VIEW_WORDS.board)}
                views={inSidebarOrder(shownViews, projects)}
                onOpen={viewBox.open}
              />
            }
          />
          <BoardCardsArea frame={frame} offline={offline} rowFilter={rowFilter} />
        </>
      )}
    </MainShell>
  );
}

/** Reads the tables, the views and the cards, and then follows the changes of others while the frame is mounted. */
function useBoardVisit(stores: BoardStores, settling: boolean): void {
  // What startBoard returns serves as the cleanup of the effect. If the stores are replaced, the
  // old ones are cleaned up before the new ones start.
  useEffect(() => startBoard(stores), [stores]);
  useFirstCards(stores, settling);

  const views = useShownBoards(stores);
  // While the address is settling, no view is reported as being on screen, because the shown views
  // may still change.
  const viewIds = settling ? [] : views.map(({ id }) => id);
  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'board', viewIds);
  // Unlike viewIds, this list is not emptied while settling. It has one entry for each view, so
  // two views of the same table give its id twice.
  const tableIds = views.map((view) => view.custom_table_id);
  // Receives rereadEnded from the kept views above, so that call has to come first.
  useLiveBoard(stores, useLiveSources(), tableIds, rereadEnded);
}
