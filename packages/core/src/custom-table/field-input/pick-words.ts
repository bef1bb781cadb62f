import { shortTitle, UNTITLED_ROW } from '../../custom-data/row/row-label';
import type { FieldRelationValue, LinkedRow } from '../field/relation-value';
import { noneWords } from '../../async/read';

export const LINKABLE_ROW_WORDS = {
  placeholder: '搜尋要關聯的資料',
  notFound: noneWords('找不到符合的資料'),
  /** Shown under a row that is listed but cannot be linked. */
  notEditable: '你不能修改這筆資料，所以無法關聯',
};

/** The placeholder in a field with several typed values. */
export const CHIPS_ADD_PLACEHOLDER = '輸入後按 Enter 加入';

export const PICK_SEARCH_FAILED = '搜尋失敗，請再試一次。';

export const PERSON_SEARCH_PLACEHOLDER = '搜尋人員';
export const NO_PERSON_FOUND = noneWords('找不到符合的人員');

export const linkedRowLabel = ({ title }: Pick<LinkedRow, 'title'>): string =>
  shortTitle(title?.trim() || UNTITLED_ROW);

const relationInputChips = ({ rows }: FieldRelationValue) =>
  rows.map((row) => ({ id: row.id, label: linkedRowLabel(row) }));

/** The linked rows that the person may see, and a text with the number of the others. */
export const relationChipsOf = (value: FieldRelationValue) => ({
  chips: relationInputChips(value),
  unseenLine: value.unseen > 0 ? unseenRowsLine(value) : null,
});

/** The placeholder is only shown while no row is linked. */
export const relationPlaceholder = ({ rows }: FieldRelationValue): string =>
  rows.length > 0 ? '' : LINKABLE_ROW_WORDS.placeholder;

const unseenRowsLine = ({ rows, unseen }: FieldRelationValue) =>
  `${rows.length > 0 ? '另外還有' : '有'} ${unseen} 筆你看不到的資料`;
