import {
  isMediaEditorTab,
  MEDIA_EDITOR_TAB_GROUPS,
  type MediaEditorTab,
} from '@velmora/core/media-editor/media-editor-tabs';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useTabCounts } from '@velmora/hooks/media-editor/frame/use-frame-state';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { SidebarNav } from '@velmora/ui/navigation/sidebar-nav';

/** The tabs in which the person writes what they want to see. */
const WORKSPACES = '[data-test="image-workspace"], [data-test="video-workspace"]';

/** The sidebar itself reads the counts, so that a change of them renders nothing else. */
export function MediaEditorSidebar({ activeTab }: { activeTab: MediaEditorTab }) {
  const { stores, openTab } = useMediaEditor();
  const counts = useTabCounts(stores.frame);
  const groups = MEDIA_EDITOR_TAB_GROUPS.map(({ title, icon, tabs }) => ({
    title,
    icon,
    items: tabs.map(({ tab, label, count }) => ({ value: tab, label, count: count && counts[count] })),
  }));

  return (
    <nav aria-label="媒體編輯" className="min-h-0 flex-1 overflow-y-auto p-2">
      <SidebarNav
        groups={groups}
        groupTag="h2"
        value={activeTab}
        itemTestId="media-editor-tab"
        countTestId="media-editor-tab-count"
        onPick={(tab) => isMediaEditorTab(tab) && openToWrite(() => void openTab(tab), WORKSPACES)}
      />
    </nav>
  );
}
