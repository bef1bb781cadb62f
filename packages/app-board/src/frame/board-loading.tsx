import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { BOARD_LIST_CLASS } from '../grid/card-looks';
import { LoadingCards } from '../grid/loading-cards';
import { BOARD_FRAME_SHAPE } from './board-frame-shape';

/** Shown in place of the 看板 app while its code loads. It looks like the app while that reads its tables and views. */
export const BoardLoading = () => (
  <MainShell
    {...BOARD_FRAME_SHAPE}
    sidebar={
      <div className="px-2 pt-2">
        <SidebarSkeleton />
      </div>
    }
  >
    <div className="h-12 shrink-0 border-b border-line" />
    <div aria-busy="true" className="min-h-0 flex-1 overflow-hidden p-4">
      <div className={BOARD_LIST_CLASS}>
        <LoadingCards count={6} />
      </div>
    </div>
  </MainShell>
);
