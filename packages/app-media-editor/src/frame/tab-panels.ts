import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import type { ComponentType } from 'react';
import { AssetTab } from '../asset/asset-tab';
import { FavoriteTab } from '../favorite/favorite-tab';
import { ImageWorkspace } from '../image-workspace/image-workspace';
import { ThemeTab } from '../theme/theme-tab';
import { VideoWorkspace } from '../video-workspace/video-workspace';

/** The image editor is loaded when its tab is opened, because only this tab needs the canvas library. */
const ImageEditor = lazyPart(async () => (await import('../image-editor/image-editor')).ImageEditor);

export const TAB_PANELS: Record<MediaEditorTab, ComponentType | null> = {
  image: ImageWorkspace,
  theme: ThemeTab,
  editor: ImageEditor,
  video: VideoWorkspace,
  asset: AssetTab,
  collection: FavoriteTab,
};
