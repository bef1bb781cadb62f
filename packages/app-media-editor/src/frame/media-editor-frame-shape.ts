import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';

/** The frame is the same for the app and its loading screen, so that nothing moves when the app is loaded. */
export const MEDIA_EDITOR_FRAME_SHAPE = {
  heading: '媒體編輯',
  storageKey: 'media-editor:sidebar',
  defaultWidth: 260,
  minWidth: 200,
  sidebarClass: APP_LIST_BACKGROUND,
  mainClass: APP_MAIN_BACKGROUND,
};
