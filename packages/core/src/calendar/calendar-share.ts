/** The path of a calendar's Share Page without its last part, which is the Custom Link or the id. */
export const CALENDAR_SHARE_PREFIX = '/calendar-share/';

export const calendarSharePath = (view: { id: string; slug: string | null }): string =>
  CALENDAR_SHARE_PREFIX + encodeURIComponent(view.slug ?? view.id);
