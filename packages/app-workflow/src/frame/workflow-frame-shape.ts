import { cn } from '@velmora/core/look/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';

/** The frame is the same for the app and its loading screen, so that nothing moves when the app is loaded. */
export const WORKFLOW_FRAME_SHAPE = {
  heading: '工作流',
  storageKey: 'workflow:sidebar',
  defaultWidth: 240,
  sidebarClass: APP_LIST_BACKGROUND,
  mainClass: cn(APP_MAIN_BACKGROUND, 'flex flex-col overflow-hidden'),
};
