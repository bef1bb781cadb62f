import { viewFrameShape } from '@velmora/app-shared/table-view/view-frame-shape';

export const CALENDAR_FRAME_SHAPE = viewFrameShape('calendar', 'overflow-y-auto px-4 pb-4 max-lg:pt-4');

/**
 * From this width on, the calendar is a month with seven columns. In a narrower window no text would fit into a day, so
 * the days are listed below each other. The site's Share Page of a calendar uses the same width.
 */
export const WIDE_CALENDAR = '(min-width: 1024px)';
