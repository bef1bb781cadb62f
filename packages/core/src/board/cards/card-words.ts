import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import type { RowState } from '../../custom-table/row-filter/row-state';
import { UNKNOWN_PERSON_NAME } from '../../custom-table/field/person-value';
import type { BrowseMode } from './browse-mode';
import { noneWords, type NoneWords } from '../../async/read';

export const CARD_WORDS = { untitled: '無標題', shared: '已分享' };

export const BOARD_GRID_WORDS = {
  pinned: '已釘選',
  others: '其他',
  readFailed: '讀取失敗，請再試一次。',
  retry: '再試一次',
};

/** The text that is shown when there are no cards. */
export const EMPTY_CARD_LINES: Record<RowState, NoneWords> = {
  rows: noneWords('還沒有資料。'),
  archive: noneWords('沒有封存的資料。'),
  trash: noneWords('垃圾桶是空的。'),
};

export const NEW_ROW_WORDS = {
  button: '新增資料',
  question: '選擇看板',
  list: '看板',
  confirm: '新增',
};

const sharedByLine = (name: string | null | undefined): string => `由 ${name || UNKNOWN_PERSON_NAME} 分享`;

/** `showsBody` tells whether the row's table has the field 內容. */
export const cardDrawsBody = ({ previewContent }: Pick<BrowseMode, 'previewContent'>, showsBody: boolean) =>
  previewContent && showsBody;

/** More characters than fit into a heading. A title may be as long as a book. */
const MOST_HEADING = 500;

/** A card without a body shows 無標題 if it has no title, so that it is not blank. */
export const cardHeadingOf = (title: string, drawsBody: boolean): string =>
  title.trim().slice(0, MOST_HEADING) || (drawsBody ? '' : CARD_WORDS.untitled);

export interface CardMarks {
  isShared: boolean;
  sharedBy: string | null;
}

/** The owner sees that the row is shared. Others see who shared it. The site may leave out whether it is one's own. */
export const cardMarksOf = ({
  my_role: role,
  is_shared: isShared,
  owner,
}: Pick<CustomDataRow, 'my_role' | 'is_shared' | 'owner'>): CardMarks =>
  role === 'owner' || role === undefined
    ? { isShared: isShared === true, sharedBy: null }
    : { isShared: false, sharedBy: sharedByLine(owner?.name) };
