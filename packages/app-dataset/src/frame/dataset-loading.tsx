import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { DATASET_FRAME_SHAPE } from './dataset-frame-shape';
import { GridSkeleton } from './grid-skeleton';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';

/** Shown in place of the 資料集 app while its code loads. It looks like the app while that reads its tables and views. */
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
