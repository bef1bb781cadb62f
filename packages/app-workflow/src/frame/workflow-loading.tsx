import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { WORKFLOW_FRAME_SHAPE } from './workflow-frame-shape';

/** Shown in place of 工作流 while its code loads. It looks like the app while that reads its list. */
export const WorkflowLoading = () => (
  <MainShell
    {...WORKFLOW_FRAME_SHAPE}
    sidebar={
      <div className="px-2 pt-12">
        <SidebarSkeleton />
      </div>
    }
  />
);
