import { readPagePath, type PagePath } from '../table-view/page-path';

/** What the 行事曆 shows at an address. */
export const readCalendarAddress = (pathname: string): PagePath => readPagePath('calendar', pathname);
