import { APP_SECTION_BACKGROUND } from '@velmora/core/layout/app-backgrounds';

/** The row that contains the columns. */
export const COLUMNS_CLASS = 'flex items-start gap-4 overflow-x-auto pb-4';

export const COLUMN_CLASS = `flex w-72 shrink-0 flex-col gap-3 rounded-xl p-2 ${APP_SECTION_BACKGROUND}`;
