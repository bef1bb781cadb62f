/*
 * Draws the table field inputs with sample values for every field type, then with partly locked
 * options, in grid cells and with values that don't fit their type. EXAMPLES holds the samples,
 * and Input turns each into a parsed field plus local state, so the drawn inputs can be edited.
 * Page wraps each group in a fixed table catalog and canned answers, which use the same ids as the
 * fields. The default export cuts the type list into groups by position, so the key order of
 * EXAMPLES decides which group a type lands in.
 */
import { FieldInput } from '@velmora/app-shared/custom-table/field-input/field-input';
import type { FieldInputProps } from '@velmora/app-shared/custom-table/field-input/field-input-props';
import { CELL_GROUP_CLASS } from '@velmora/app-shared/custom-table/field-input/shown-value';
import { LinkedRowOpenerContext } from '@velmora/app-shared/custom-table/field-input/row-contexts';
import { cn } from '@velmora/core/look/cn';
import {
  customTableFieldShape,
  type CustomTableField,
} from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { FIELD_TYPE_NAMES, fieldTypeName } from '@velmora/core/custom-table/field/field-type-names';
import { tableCatalogOf } from '@velmora/core/custom-table/table/table-catalog';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { TableCatalogContext } from '@velmora/hooks/custom-table/use-table-list';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import type { PageServices } from '@velmora/sync/web/create-page-services';
import * as v from 'valibot';
import { useState } from 'react';
import { CannedSite } from './canned-site';
import type { ExampleGroup } from './example-group';

/**
 * The same people serve as picked values in EXAMPLES and as choices in ANSWERS, so a picked
 * person's id is also found in the list of people.
 */
const LIN = { id: 'lin', name: '林怡君', email: 'lin@velmora.example', avatarUrl: null };
const WU = { id: 'wu', name: '吳思穎', email: 'wu@velmora.example', avatarUrl: null };
/**
 * Appears only in the people answer, so this person can be chosen but isn't picked in any example.
 */
const CHEN = { id: 'chen', name: '陳柏翰', email: 'chen@velmora.example', avatarUrl: null };

/**
 * Used both as linked rows in the relation examples and as the first rows of the linkable-rows
 * answer, so the ids of the picked rows match the choices.
 */
const BOOKS = [
  { id: 'b1', title: '潮間帶' },
  { id: 'b2', title: '燈塔管理員' },
  { id: 'b3', title: '給孩子的地圖：港口、漁市場和沿著海邊的每一條路' },
];

/**
 * Builds the image inside the URL, so no file or request is needed. The markup must be encoded,
 * since its quotes, angle brackets and spaces don't belong in a URL. The circle's hue is 60
 * degrees past the background's: picture(200) gives 200 and 260.
 */
const picture = (hue: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" fill="oklch(.75 .07 ${hue})"/><circle cx="44" cy="20" r="9" fill="oklch(.93 .05 ${hue + 60})"/><path d="M0 48 20 30 38 46 50 38 64 50V64H0Z" fill="oklch(.45 .07 ${hue})"/></svg>`,
  )}`;
const PICTURES = [
  { url: picture(200), name: '封面.png' },
  { url: picture(140), name: '封底.png' },
  { url: picture(40), name: '內頁.png' },
];

/**
 * The option "plain" has no entry in option_colors, so it covers an option without a colour. The
 * other three each have one.
 */
const OPTIONS = {
  options: [
    { id: 'sea', name: '海洋' },
    { id: 'local', name: '地方誌' },
    { id: 'kids', name: '童書' },
    { id: 'plain', name: '其他' },
  ],
  option_colors: { sea: 'blue', local: 'green', kids: 'orange' },
};

type Settings = Partial<CustomTableField>;

/**
 * Parsing checks the settings when the code runs and throws if they don't fit the shape. Settings
 * are spread last, so they can replace any default, as EMAILS does with id 7 and its own name. The
 * default id 1 and table "books" are also written into the paths in ANSWERS, so change them
 * together.
 */
export const fieldOf = (type: string, settings: Settings = {}): CustomTableField =>
  v.parse(customTableFieldShape, {
    id: 1,
    custom_table_id: 'books',
    name: fieldTypeName(type),
    type,
    ...settings,
  });

/**
 * The rollup example reads "field:7", which is this field. It takes several values, as does the
 * list of addresses that example shows.
 */
const EMAILS = fieldOf('email', { id: 7, name: '信箱', is_multiple: true });
/**
 * Forms the chain that the first rollup example follows: relation field 5 in "books" leads to the
 * table "publishers", whose field 7 holds the addresses. The cast is needed because only id and
 * fields are filled in; other properties are undefined when read.
 */
const TABLES = [
  { id: 'books', fields: [fieldOf('relation', { id: 5, relation_table_id: 'publishers' })] },
  { id: 'publishers', fields: [EMAILS] },
] as CustomTable[];
const CATALOG = tableCatalogOf({ loaded: true, tables: TABLES, projects: [] });

/**
 * Spread straight onto Input, so the property names must match its props. The value is unknown to
 * the compiler, so a sample of the wrong shape for its type is not reported.
 */
interface Example {
  settings?: Settings;
  value: unknown;
  affix?: FieldInputProps['affix'];
}

/** An example of each type with one value, and with several values if the type allows them. */
export const EXAMPLES: Record<CustomTableFieldType, Example[]> = {
  string: [
    { value: '退潮之後的兩個小時，\n能看見的比一整年的水族館還多。' },
    { settings: { is_multiple: true }, value: ['周海晴', '林一帆'] },
  ],
  number: [
    { value: 480, affix: { prefix: 'NT$', suffix: '元' } },
    { settings: { is_multiple: true }, value: [12, 36.5], affix: { prefix: null, suffix: ' 公分' } },
  ],
  datetime: [
    { settings: { datetime_mode: 'date' }, value: new Date(2026, 9, 2).toISOString() },
    {
      settings: { datetime_mode: 'range' },
      value: { start: '2026-10-02T02:00:00Z', end: '2026-10-02T04:30:00Z' },
    },
  ],
  checkbox: [
    { settings: { checkbox_true_text: '在架上', checkbox_false_text: '在倉庫' }, value: true },
    { settings: { checkbox_style: 'toggle' }, value: false },
    { settings: { checkbox_style: 'toggle' }, value: true },
  ],
  url: [
    { value: 'https://wave.example/books/tidal-zone' },
    { settings: { is_multiple: true }, value: ['https://wave.example', 'https://islet.example'] },
  ],
  email: [
    { value: 'orders@wave.example' },
    { settings: { is_multiple: true }, value: ['orders@wave.example', 'press@wave.example'] },
  ],
  phone: [
    { value: '02 2345 6789' },
    { settings: { is_multiple: true }, value: ['02 2345 6789', '+886 912 345 678'] },
  ],
  select: [
    { settings: OPTIONS, value: 'sea' },
    { settings: { ...OPTIONS, is_multiple: true }, value: ['sea', 'kids'] },
  ],
  user: [{ value: LIN }, { settings: { is_multiple: true }, value: [LIN, WU] }],
  picture: [{ value: PICTURES[0] }, { settings: { is_multiple: true }, value: PICTURES }],
  relation: [
    { value: { rows: [BOOKS[0]], unseen: 0 } },
    { settings: { is_multiple: true }, value: { rows: BOOKS, unseen: 2 } },
    { value: { rows: [], unseen: 1 } },
  ],
  created_at: [{ value: '2026-09-03T01:20:00Z' }],
  updated_at: [{ value: '2026-09-30T08:05:00Z' }],
  created_by: [{ value: LIN }],
  row_id: [{ value: '7ab1e000-0000-4000-8000-000000000021' }, { value: null }],
  rollup: [
    {
      settings: { rollup_relation_field_id: 5, rollup_read_field: 'field:7' },
      value: { calculation: 'show_values', values: ['orders@wave.example', 'hello@islet.example'] },
    },
    { value: { calculation: 'average', figure: 412.5, words: '412.5' } },
  ],
  formula: [
    { value: { type: 'number', words: '432' } },
    { value: { type: 'boolean', value: true, words: '是' } },
    {
      value: {
        type: 'text',
        words: '缺貨，請看進貨單',
        spans: [
          { text: '缺貨', bold: true, color: 'red' },
          { text: '，請看' },
          { text: '進貨單', link: 'https://wave.example' },
          { text: '（' },
          { text: 'A-12', code: true },
          { text: '、' },
          { text: '急件', background: 'yellow' },
          { text: '）' },
        ],
      },
    },
  ],
};

/**
 * The paths contain the defaults of fieldOf: field 1 for the linkable rows and table "books" for
 * the people. An example that sets another id would ask for a path that isn't listed here. Row
 * "b4" adds a disabled choice.
 */
const ANSWERS = {
  '/custom-data/api/fields/1/linkable-rows': {
    rows: [...BOOKS, { id: 'b4', title: '舊版旅遊指南', disabled: true }],
  },
  '/custom-data/api/tables/books/people': { data: [LIN, WU, CHEN] },
};

/**
 * The type is a plain string instead of CustomTableFieldType so that OddValues can pass
 * "signature".
 */
type InputProps = Partial<FieldInputProps> & { type: string; settings?: Settings };

/**
 * The given value only seeds the state, so a later change of that prop has no effect until the
 * input is mounted again. Value and onChange come after the spread, so a caller can't replace them
 * and cut the input off from its state.
 */
function Input({ type, settings, value: start, ...rest }: InputProps) {
  // A missing value becomes null, while false stays false, which the unticked checkbox example
  // needs.
  const [value, setValue] = useState<unknown>(start ?? null);
  return <FieldInput field={fieldOf(type, settings)} {...rest} value={value} onChange={setValue} />;
}

/**
 * Also wraps the field settings examples, which put a catalog of their own inside it; the nearest
 * provider wins. PAGE is declared further down, which works because it is read when Page renders,
 * after the module has finished loading.
 */
export function Page({ children }: { children: React.ReactNode }) {
  return (
    <PageServicesContext value={PAGE}>
      <TableCatalogContext value={CATALOG}>
        <CannedSite answers={ANSWERS}>{children}</CannedSite>
      </TableCatalogContext>
    </PageServicesContext>
  );
}
/**
 * An empty object in place of the real services: reading any service from it gives undefined, so
 * examples inside Page can't use one.
 */
const PAGE = {} as PageServices;

/**
 * Object.keys keeps the order in which EXAMPLES is written, and the slices in the default export
 * depend on that order.
 */
const TYPES = Object.keys(EXAMPLES) as CustomTableFieldType[];

/** Shows each type with a value, empty, and read-only. */
const examplesOf = (types: readonly CustomTableFieldType[]) =>
  function Examples() {
    // Each example yields three cells, filled, read-only and empty, so it takes up one row of the
    // three-column grid. In the empty cell, value={null} must follow the spread, or the example's
    // own value would win. The index keeps keys apart within a type, as in "checkbox0" and
    // "checkbox1-read".
    return (
      <Page>
        <LinkedRowOpenerContext value={() => {}}>
          <div className="grid grid-cols-3 gap-x-8 gap-y-3">
            {types.flatMap((type) =>
              EXAMPLES[type].flatMap((example, at) => [
                <div key={`${type}${at}`}>
                  <p className="mb-1 text-xs text-muted">{FIELD_TYPE_NAMES[type]}</p>
                  <Input type={type} {...example} />
                </div>,
                <div key={`${type}${at}-read`}>
                  <p className="mb-1 text-xs text-muted">只能看</p>
                  <Input type={type} {...example} readonly />
                </div>,
                <div key={`${type}${at}-empty`}>
                  <p className="mb-1 text-xs text-muted">空白</p>
                  <Input type={type} {...example} value={null} />
                </div>,
              ]),
            )}
          </div>
        </LinkedRowOpenerContext>
      </Page>
    );
  };

/**
 * Only "local" and "kids" are listed as editable. The first two inputs start with a listed and an
 * unlisted option, the third has no options at all, and the last holds one of each kind. Its
 * settings replace those from the spread entirely, so OPTIONS has to be spread in again.
 */
function Locks() {
  const some = { settings: OPTIONS, editableOptions: ['local', 'kids'] };
  return (
    <Page>
      <div className="flex flex-col gap-3">
        <Input type="select" {...some} value="local" />
        <Input type="select" {...some} value="sea" />
        <Input type="select" settings={{ options: [] }} />
        <Input type="select" {...some} settings={{ ...OPTIONS, is_multiple: true }} value={['sea', 'kids']} />
      </div>
    </Page>
  );
}

/**
 * An unknown type and three values whose shape doesn't match their type: words for a number, a
 * number for a date and a list for a formula.
 */
function OddValues() {
  return (
    <Page>
      <div className="flex flex-col gap-3">
        <Input type="signature" value={{ title: '比這個版本新的型態' }} />
        <Input type="number" value="四百八" />
        <Input type="datetime" value={42} />
        <Input type="formula" value={['甲', '乙']} />
      </div>
    </Page>
  );
}

/** The inputs as they look in a grid, without the lines between the cells. */
function Cells() {
  // The first example of each type can be edited and the rest are read-only, so checkbox shows one
  // editable cell and two read-only ones. A tabIndex of -1 lets a cell take focus from a click or
  // from code while Tab passes over it.
  return (
    <Page>
      <div className="grid grid-cols-4 gap-2">
        {TYPES.flatMap((type) =>
          EXAMPLES[type].map((example, at) => (
            <div key={`${type}${at}`} tabIndex={-1} className={cn(CELL_GROUP_CLASS, 'w-full min-w-0')}>
              <Input type={type} {...example} inGrid cut readonly={at > 0} />
            </div>
          )),
        )}
      </div>
    </Page>
  );
}

/**
 * The slices count keys of EXAMPLES: 0 to 6 run from string to phone, 7 to 10 from select to
 * relation, and 11 onwards from created_at to formula. A type inserted in the middle shifts the
 * ones after it, so adjust the bounds too. examplesOf is called here, not during a render, which
 * keeps each component's identity and therefore its state.
 */
export default [
  { title: '輸入的值', Examples: examplesOf(TYPES.slice(0, 7)), isWide: true },
  { title: '挑選的值', Examples: examplesOf(TYPES.slice(7, 11)), isWide: true },
  { title: '網站填的值', Examples: examplesOf(TYPES.slice(11)), isWide: true },
  { title: '部分選項鎖住', Examples: Locks },
  { title: '格子裡', Examples: Cells, isWide: true },
  { title: '不合型態的值', Examples: OddValues },
] satisfies ExampleGroup[];
