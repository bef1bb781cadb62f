/*
 * Holds the words and choices for exporting and importing, and builds the lines that depend on the
 * row count, the chosen file and the size limit. The count and the limit may be null, and the
 * lines then leave the number out instead of showing a wrong one.
 */
import { formatFileSize } from '../../media-file/file-words';
import type { BuiltinField } from '../table/builtin-names';
import type { TransferInfo } from './transfer-endpoints';
import { noneWords } from '../../async/read';

export const TRANSFER_WORDS = {
  exportTitle: '匯出資料',
  peopleLabel: '人員欄位處理方式',
  sameNameWarning: '兩個人可能同名，匯入時同名的人會對不到，建議用電子郵件。',
  exportBodyLoss: '內文裡的圖片會寫成它的網址；書籤、檔案和目錄區塊，以及底線和圖片的寬度、對齊，不會匯出。',
  exportManyValues: '一個欄位有多個值時，都放在同一格，中間用逗號隔開。',
  importTitle: '匯入資料',
  pickFile: '上傳 CSV 檔案',
  checking: '檢查中…',
  importAddsOnly: '匯入只會新增資料，不會改到或刪掉本來就有的資料。',
  optionLabel: '選項欄位處理方式',
  optionsIgnored: '檔案裡沒有的選項會忽略，那些格子會留空。',
  importing: '匯入中…',
  importStarted: '匯入已經開始，會在背景執行；關掉視窗也不會停。',
  recentTitle: '最近的匯入',
  reading: '讀取中…',
  noImports: noneWords('這個資料表還沒有匯入過。'),
} as const;

export const CHECK_FAILED = '無法檢查這個檔案，請再試一次。';
export const START_FAILED = '無法開始匯入，請再試一次。';
/**
 * Claims neither success nor failure, and sends the person to the list of runs, where an import
 * that did start can be found.
 */
export const START_UNSURE = '連線中斷，不確定匯入有沒有開始。請先看「最近的匯入」。';
/** Asked before a save that closes the dialog while a chosen file is not imported yet. */
export const SAVE_WITHOUT_IMPORT_QUESTION = '選好的檔案還沒有匯入，儲存之後要再選一次。確定要儲存嗎？';
export const EXPORT_FAILED = '無法匯出資料，請再試一次。';
export const RUNS_UNREAD = '無法讀取最近的匯入，請再試一次。';

/**
 * The values go into the export request as they are, so they must match the picklist of its
 * endpoint.
 */
export const EXPORT_PEOPLE_CHOICES = [
  { value: 'email', label: '以人員電子郵件匯出' },
  { value: 'name', label: '以人員名稱匯出' },
] as const;

export const IMPORT_OPTION_CHOICES = [
  { value: 'ignore', label: '忽略不存在的選項' },
  { value: 'add', label: '新增不存在的選項' },
] as const;

/**
 * `both` exists only as a choice here. The import settings take a list of ways, so it has to
 * become `email` and `name` before the request.
 */
export const IMPORT_PEOPLE_CHOICES = [
  { value: 'both', label: '比對電子郵件和名稱' },
  { value: 'email', label: '只比對電子郵件' },
  { value: 'name', label: '只比對名稱' },
] as const;

/**
 * The types are derived from the lists, so a new choice widens its type by itself.
 */
export type ExportPeople = (typeof EXPORT_PEOPLE_CHOICES)[number]['value'];
export type ImportOptionMode = (typeof IMPORT_OPTION_CHOICES)[number]['value'];
export type ImportPeopleMode = (typeof IMPORT_PEOPLE_CHOICES)[number]['value'];

/**
 * Only a count of exactly 0 means this. While the info is missing or its count is null, the answer
 * is false.
 */
export const nothingToExport = (info: TransferInfo | null): boolean => info?.count === 0;

/**
 * The order matters: a failure comes first, whatever the info holds, and missing info comes before
 * any look at the count.
 */
export function exportCountLine(info: TransferInfo | null, failed: boolean): string {
  if (failed) return '現在讀不到資料筆數，還是可以匯出。';
  if (!info) return '計算資料筆數中…';
  if (nothingToExport(info)) return '這個資料表還沒有資料，沒有東西可以匯出。';
  return info.count === null ? '這個資料表的資料會匯出。' : `這個資料表有 ${info.count} 筆資料會匯出。`;
}

type Names = Record<BuiltinField, string>;

/**
 * Has no full stop, because the drop hint may add the size limit behind it.
 */
const fileShape = ({ title, content }: Names) =>
  `第一行是欄位名稱，「${title}」那一欄是每一列的標題，「${content}」那一欄是每一列的內文`;

export const exportFileShapeLine = (names: Names): string => `${fileShape(names)}。`;

/**
 * `Number` drops a trailing zero: 2560 gives 2.5 MB, and 2048 gives 2 MB instead of 2.0 MB.
 */
const megabytes = (kilobytes: number) => `${Number((kilobytes / 1024).toFixed(1))} MB`;

/** The line under the name of the chosen file. `size` is a text such as "2 MB". */
export function importDropHint(holding: boolean, size: string, maxKb: number | null, names: Names): string {
  if (holding) return `${size} · 點一下換另一個檔案`;
  return maxKb === null ? fileShape(names) : `${fileShape(names)} · 最多 ${megabytes(maxKb)}`;
}

/** False while the limit is unknown. The site then checks the size. */
export const fileIsTooBig = ({ size }: Pick<Blob, 'size'>, maxKb: number | null): maxKb is number =>
  maxKb !== null && size > maxKb * 1024;

/**
 * The size of the file is in bytes but the limit is in units of 1024 bytes, so each has its own
 * formatter.
 */
export const fileTooBigLine = ({ size }: Pick<Blob, 'size'>, maxKb: number): string =>
  `這個檔案有 ${formatFileSize(size)}，最多只能匯入 ${megabytes(maxKb)} 的檔案。`;
