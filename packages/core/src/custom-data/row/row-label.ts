import type { BoxRow } from './custom-data-row';

export const UNTITLED_ROW = '無標題';

type Titled = Pick<BoxRow, 'title' | 'shows_title'>;

const rowShowsTitle = ({ shows_title }: Pick<BoxRow, 'shows_title'>): boolean => shows_title !== false;

/** The name of a row wherever it is listed or mentioned. */
export const rowLabel = (row: Titled): string =>
  rowShowsTitle(row) && row.title?.trim() ? row.title : UNTITLED_ROW;
