import { MainShell } from '@velmora/app-shared/layout/main-shell';
import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useMediaEditorFrame } from '@velmora/hooks/media-editor/frame/use-media-editor-frame';
import { useLayoutEffect, useRef } from 'react';
import { MEDIA_EDITOR_FRAME_SHAPE } from './media-editor-frame-shape';
import { MediaEditorSidebar } from './media-editor-sidebar';
import { TAB_PANELS } from './tab-panels';

export function MediaEditorFrame({ tab }: { tab: MediaEditorTab }) {
  const { stores } = useMediaEditor();
  useMediaEditorFrame(stores, tab);

  // All tabs share one scrolling element, so it must return to the top when another tab opens.
  const scrollBox = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    scrollBox.current!.scrollTop = 0;
  }, [tab]);

  return (
    <MainShell {...MEDIA_EDITOR_FRAME_SHAPE} sidebar={<MediaEditorSidebar activeTab={tab} />}>
      <div data-test="media-editor-panel" data-tab={tab} className="h-full">
        <div ref={scrollBox} className="h-full overflow-y-auto">
          <TabPanel tab={tab} />
        </div>
      </div>
    </MainShell>
  );
}

function TabPanel({ tab }: { tab: MediaEditorTab }) {
  const Panel = TAB_PANELS[tab];
  return Panel && <Panel />;
}
