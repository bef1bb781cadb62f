import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { DATASET_FRAME_SHAPE } from './dataset-frame-shape';
import { GridSkeleton } from './grid-skeleton';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';

/** Stands in the place of the 資料集 while its code loads, in the very shape in which it then reads its lists. */
export const DatasetLoading = () => (
  <MainShell
    {...DATASET_FRAME_SHAPE}
    sidebar={
      <div className="px-2 pt-3">
        <SidebarSkeleton />
      </div>
    }
  >
    <div className="min-h-0 flex-1 overflow-hidden">
      <GridSkeleton />
    </div>
  </MainShell>
);
