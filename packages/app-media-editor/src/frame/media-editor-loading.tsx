import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { MEDIA_EDITOR_FRAME_SHAPE } from './media-editor-frame-shape';

/** Shown in place of 媒體編輯 while its code loads. */
export const MediaEditorLoading = () => (
  <MainShell
    {...MEDIA_EDITOR_FRAME_SHAPE}
    sidebar={
      <div className="px-2 pt-10">
        <SidebarSkeleton />
      </div>
    }
  />
);
