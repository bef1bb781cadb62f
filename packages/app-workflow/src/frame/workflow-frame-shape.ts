import { cn } from '@velmora/core/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';

/** The frame, also while the app's code loads: the page takes over in place. */
export const WORKFLOW_FRAME_SHAPE = {
  storageKey: 'workflow:sidebar',
  defaultWidth: 240,
  sidebarClass: APP_LIST_BACKGROUND,
  mainClass: cn(APP_MAIN_BACKGROUND, 'flex flex-col overflow-hidden'),
};
