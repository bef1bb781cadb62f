import { cutText } from '../../text/cut-text';
import { toVisibleText } from '../../text/visible-text';
import { fieldTypeName } from '../field/field-type-names';
import type { ImportFacts, ImportSettings } from './transfer-endpoints';

export type ImportLineKind =
  | 'nothing'
  | 'rows'
  | 'unknown_fields'
  | 'skipped_fields'
  | 'fields_not_editable'
  | 'options_not_editable'
  | 'options'
  | 'people_email'
  | 'people_email_off'
  | 'people_name'
  | 'people_shared'
  | 'people_none'
  | 'people_unreadable';

export interface ImportLine {
  kind: ImportLineKind;
  tone: 'plain' | 'warn';
  text: string;
}

const plain = (kind: ImportLineKind, text: string): ImportLine => ({ kind, tone: 'plain', text });
const warn = (kind: ImportLineKind, text: string): ImportLine => ({ kind, tone: 'warn', text });

const MOST_NAMES = 50;
const LONGEST_NAME = 60;

/** A text from the file, which may be very long or contain characters that would garble the line. */
export const shownText = (text: string): string => toVisibleText(cutText(text, LONGEST_NAME, '…'));

/** A file may contain thousands of names, which would hide the other lines. */
function listed(names: readonly string[]): string {
  const shown = names.slice(0, MOST_NAMES).map(shownText);
  return names.length > MOST_NAMES ? `${shown.join('、')}…等 ${names.length} 個` : shown.join('、');
}

/** What an import of the checked file would do with these settings. */
export function importSummary(facts: ImportFacts, settings: ImportSettings): ImportLine[] {
  if (facts.known_fields.length === 0)
    return [warn('nothing', '這個檔案的欄位名稱和這個資料表對不起來，沒有東西可以匯入。')];
  return [
    plain('rows', `會新增 ${facts.row_count} 筆資料，本來就有的資料不會變動。`),
    ...unknownFieldLines(facts),
    ...skippedFieldLines(facts),
    ...notEditableLines(facts),
    ...optionLines(facts, settings),
    ...peopleLines(facts, settings),
  ];
}

const unknownFieldLines = ({ unknown_fields: names }: ImportFacts): ImportLine[] =>
  names.length > 0 ? [warn('unknown_fields', `這個資料表沒有這些欄位，會略過：${listed(names)}。`)] : [];

/** One line for each type, in the order of the file. */
function skippedFieldLines({ skipped_fields: fields }: ImportFacts): ImportLine[] {
  const types = [...new Set(fields.map(({ type }) => type))];
  return types.map((type) => {
    const names = fields.filter((field) => field.type === type).map(({ name }) => name);
    return warn('skipped_fields', `「${fieldTypeName(type)}」欄位不會匯入，會略過：${listed(names)}。`);
  });
}

export const fieldNotEditableLine = (field: string) => `你不能修改「${field}」欄位，那些格子會留空。`;
export const optionNotEditableLine = (option: string) => `你不能使用「${option}」選項，那些格子會留空。`;

const notEditableLines = ({
  not_editable_fields: fields,
  not_editable_options: options,
}: ImportFacts): ImportLine[] => [
  ...fields.map((field) => warn('fields_not_editable', fieldNotEditableLine(field))),
  ...Object.values(options).map((names) =>
    warn('options_not_editable', optionNotEditableLine(listed(names))),
  ),
];

const optionLines = (
  { unknown_options: options }: ImportFacts,
  settings: Pick<ImportSettings, 'options'>,
): ImportLine[] =>
  Object.entries(options)
    .filter(([, names]) => names.length > 0)
    .map(([field, names]) =>
      settings.options === 'add'
        ? plain('options', `「${field}」會新增這些選項：${listed(names)}。`)
        : warn('options', `「${field}」沒有這些選項，這些格子會留空：${listed(names)}。`),
    );

type PeopleKind = Extract<ImportLineKind, `people_${string}`>;

/**
 * `match` tells how the site has found the person: by email address, or else by name. `ways` are the ways that the
 * person allows for this import. If the one in `match` is not among them, the summary warns that the cells may stay
 * empty.
 */
function peopleKindOf(match: string, ways: ImportSettings['people']): PeopleKind {
  if (match === 'email') return ways.includes('email') ? 'people_email' : 'people_email_off';
  if (match === 'name') return ways.includes('name') ? 'people_name' : 'people_none';
  if (match === 'name_many') return 'people_shared';
  return match === 'none' ? 'people_none' : 'people_unreadable';
}

const PEOPLE_LINES: Record<PeopleKind, (texts: string[]) => ImportLine> = {
  people_email: (texts) => plain('people_email', `${texts.length} 個人用電子郵件對到了。`),
  people_email_off: (texts) =>
    warn(
      'people_email_off',
      `這些人是用電子郵件對到的，你沒有勾選比對人員電子郵件，可能會留空：${listed(texts)}。`,
    ),
  people_name: (texts) => plain('people_name', `${texts.length} 個人用名稱對到了。`),
  people_shared: (texts) =>
    warn('people_shared', `這些名字有兩個人以上同名，對不到人，會留空：${listed(texts)}。`),
  people_none: (texts) => warn('people_none', `這些人對不到，會留空：${listed(texts)}。`),
  people_unreadable: (texts) =>
    warn('people_unreadable', `有看不懂的比對結果，這些人會留空：${listed(texts)}。`),
};

function peopleLines(
  { people }: ImportFacts,
  { people: ways }: Pick<ImportSettings, 'people'>,
): ImportLine[] {
  const matches = Object.entries(people).map(([text, match]) => ({ text, kind: peopleKindOf(match, ways) }));
  return (Object.keys(PEOPLE_LINES) as PeopleKind[]).flatMap((kind) => {
    const texts = matches.filter((match) => match.kind === kind).map(({ text }) => text);
    return texts.length > 0 ? [PEOPLE_LINES[kind](texts)] : [];
  });
}
