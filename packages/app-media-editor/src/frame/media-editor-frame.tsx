/*
 * Draws the shell of the media editor with its sidebar and the panel of the current tab. The `tab`
 * prop is the single source for all of them: it marks the item in the sidebar, goes to
 * `useMediaEditorFrame` and selects the component in `TAB_PANELS`. Another tab means another
 * component, so React discards the local state of the old panel, and whatever must survive belongs
 * in the stores.
 */
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useMediaEditorFrame } from '@velmora/hooks/media-editor/frame/use-media-editor-frame';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { type ComponentType, useLayoutEffect, useRef } from 'react';
import { AssetTab } from '../asset/asset-tab';
import { FavoriteTab } from '../favorite/favorite-tab';
import { ImageWorkspace } from '../image-workspace/image-workspace';
import { ThemeTab } from '../theme/theme-tab';
import { VideoWorkspace } from '../video-workspace/video-workspace';
import { MEDIA_EDITOR_FRAME_SHAPE } from './media-editor-frame-shape';
import { MediaEditorSidebar } from './media-editor-sidebar';

/** The image editor is loaded when its tab is opened, because only this tab needs the canvas library. */
const ImageEditor = lazyPart(async () => (await import('../image-editor/image-editor')).ImageEditor);

/**
 * The `Record` type makes the compiler demand an entry for every tab. An entry of null is allowed
 * and leaves the panel empty.
 */
export const TAB_PANELS: Record<MediaEditorTab, ComponentType | null> = {
  image: ImageWorkspace,
  theme: ThemeTab,
  editor: ImageEditor,
  video: VideoWorkspace,
  asset: AssetTab,
  collection: FavoriteTab,
};

export function MediaEditorFrame({ tab }: { tab: MediaEditorTab }) {
  const { stores } = useMediaEditor();
  useMediaEditorFrame(stores, tab);

  // All tabs share one scrolling element, so it must return to the top when another tab opens.
  const scrollBox = useRef<HTMLDivElement>(null);
  // A layout effect runs before the browser paints, so the new tab is not seen at the old scroll
  // position first. The element must already be drawn by then, because the ref is read without a
  // check.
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
