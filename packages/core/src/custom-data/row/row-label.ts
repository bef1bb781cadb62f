import { cutText } from '../../text/cut-text';
import type { BoxRow } from './custom-data-row';

export const UNTITLED_ROW = '無標題';

type Titled = Pick<BoxRow, 'title' | 'shows_title'>;

const rowShowsTitle = ({ shows_title }: Pick<BoxRow, 'shows_title'>): boolean => shows_title !== false;

const LONGEST_LABEL = 500;

/** An imported title may be as long as a book, which the browser would lay out whole in each line of a list. */
export const shortTitle = (title: string): string => cutText(title, LONGEST_LABEL, '…');

/** The name of a row wherever it is listed or mentioned. */
export const rowLabel = (row: Titled): string =>
  rowShowsTitle(row) && row.title?.trim() ? shortTitle(row.title) : UNTITLED_ROW;
