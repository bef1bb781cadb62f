import { cn } from '@velmora/core/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';

/** The frame, also while the app's code loads: the page takes over in place. */
export const CALENDAR_FRAME_SHAPE = {
  storageKey: 'calendar:sidebar',
  defaultWidth: 224,
  sidebarClass: APP_LIST_BACKGROUND,
  mainClass: cn(APP_MAIN_BACKGROUND, 'overflow-y-auto px-4 pb-4 max-lg:pt-4'),
};

/**
 * From this width on the calendar is a month of seven columns. Below it no word would fit into a day, and the days
 * stand one under the other. The site's Share Page of a calendar changes at the same width.
 */
export const WIDE_CALENDAR = '(min-width: 1024px)';
