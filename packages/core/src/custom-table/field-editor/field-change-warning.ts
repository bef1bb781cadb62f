import type { CustomTableField } from '../field/custom-table-field';
import { fieldTypeName } from '../field/field-type-names';
import { fieldTypeTraits } from '../field/field-type-traits';
import type { FieldDraft } from './field-draft';
import { holdsMany } from './field-type-changes';
import { typeChangeCost, type WarningLevel } from './type-change-cost';

export interface FieldChangeWarning {
  level: WarningLevel;
  /** A line for each change that deletes data. */
  message: string;
}

/** The warning about the data that a change of a saved field would delete. Null if nothing is lost. */
export function fieldChangeWarning(
  saved: CustomTableField | null,
  next: FieldDraft,
): FieldChangeWarning | null {
  if (!saved) return null;
  const retyped = typeChange(saved, next);
  // All values are lost, so warnings about some of them are left out.
  if (retyped?.level === 'wipe') return retyped;
  const warnings = [
    ...(retyped ? [retyped] : []),
    ...[multipleChange, rangeChange, optionChange].flatMap((changeOf) => changeOf(saved, next) ?? []),
  ];
  if (warnings.length === 0) return null;
  return {
    level: 'risky',
    message: warnings.map(({ message }) => message).join('\n'),
  };
}

type Change = (saved: CustomTableField, next: FieldDraft) => FieldChangeWarning | null;

const typeChange: Change = (saved, next) => {
  const level = typeChangeCost(saved, next);
  return level && { level, message: typeMessage(saved.type, next.type, level) };
};

const ALL_CLEARED = '這個欄位已填的資料會全部被清除。';

function typeMessage(from: string, to: string, level: WarningLevel): string {
  if (!fieldTypeTraits(to).takesWrites) return ALL_CLEARED;
  if (!fieldTypeTraits(from).takesWrites) return '這個欄位目前顯示的值不會被留下，每一筆都會變成空白。';
  if (from === 'relation') return '這個欄位的每一個關聯都會被清除。';
  if (to === 'relation') return ALL_CLEARED;
  if (to === 'picture')
    return level === 'wipe' ? ALL_CLEARED : '只有這個網站上圖片的網址會被留下，其他都會被清除。';
  if (from === 'user') return '會留下對方的電子郵件；改回來時，只有這個專案成員的信箱會被對上。';
  if (from === 'select') return '每一筆資料會變成選項的文字。';
  if (to === 'select') return '只有和選項名稱完全相同的資料會被留下，其他都會被清除。';
  if (from === 'string' && to === 'number') return '無法轉成數字的資料會被清除。';
  return level === 'wipe' ? ALL_CLEARED : `無法轉成「${fieldTypeName(to)}」的資料會被清除。`;
}

const risky = (isHit: boolean, message: string): FieldChangeWarning | null =>
  isHit ? { level: 'risky', message } : null;

const multipleChange: Change = (saved, next) =>
  risky(saved.is_multiple && !holdsMany(next), '只會留下第一個值，後面的都會被清除。');

const rangeChange: Change = (saved, next) =>
  risky(
    saved.datetime_mode === 'range' && next.datetime_mode !== 'range',
    '只會留下開始時間，結束時間會被清除。',
  );

/** An option with a new name, colour or position keeps its id, so its values are kept too. */
const optionChange: Change = (saved, next) =>
  risky(
    saved.type === 'select' &&
      next.type === 'select' &&
      !!saved.options?.some(({ id }) => !next.options?.some((option) => option.id === id)),
    '選了這個選項的資料會被清除。',
  );
