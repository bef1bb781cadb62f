import * as v from 'valibot';

import { rowsOf } from '../http/endpoint';

// The site defines everything about these lists: the columns, filters, rows, and who may use which button.

const textOrNull = v.nullish(v.string(), null);
const listOf = <Row extends v.GenericSchema>(row: Row) => v.nullish(rowsOf(row), []);

const columnShape = v.object({
  key: v.string(),
  label: v.string(),
  /** "text", "number", "datetime" or "points". */
  type: v.nullish(v.string(), 'text'),
  sortable: v.nullish(v.boolean(), false),
});

/** The types of filters that this build supports. */
export const FILTER_KINDS = { pick: 'select', days: 'date_range' } as const;

const filterShape = v.object({
  key: v.string(),
  label: v.string(),
  type: v.string(),
  options: listOf(
    v.object({ value: v.pipe(v.union([v.string(), v.number()]), v.transform(String)), label: v.string() }),
  ),
});

const rowActionShape = v.object({
  key: v.string(),
  label: v.string(),
  tone: v.fallback(v.picklist(['plain', 'danger', 'warning']), 'plain'),
  icon: v.nullish(v.string(), ''),
});

const planShape = v.object({
  columns: rowsOf(columnShape),
  filters: listOf(filterShape),
  /** Null if the list cannot be searched. */
  search: v.nullish(v.object({ placeholder: v.nullish(v.string(), '') }), null),
  empty_text: v.nullish(v.string(), ''),
  row_actions: listOf(rowActionShape),
  /** The column with the name of the row. The row's picture is shown before it. */
  title_key: textOrNull,
  default_order: textOrNull,
});

const rowCallShape = v.object({
  /** The key of the action. */
  key: v.string(),
  url: v.nullish(v.string(), ''),
  /** Null for an action that the screen carries out itself. Otherwise the list sends a request with this method. */
  method: textOrNull,
  /** The initial values of the form that the action opens. */
  values: v.nullish(
    v.record(v.string(), v.fallback(v.nullable(v.union([v.string(), v.number()])), null)),
    {},
  ),
  confirm: v.nullish(
    v.object({ question: v.string(), detail: v.nullish(v.string(), ''), button: v.string() }),
    null,
  ),
});

/** The other keys are those of the columns. */
const rowShape = v.looseObject({
  id: v.pipe(v.union([v.string(), v.number()]), v.transform(String)),
  _picture: textOrNull,
  _calls: listOf(rowCallShape),
});

const pageShape = v.object({
  outcome: v.literal('page'),
  table: planShape,
  data: rowsOf(rowShape),
  /** `current_page` is the requested page, which may be after the last one. */
  meta: v.object({
    total: v.number(),
    per_page: v.number(),
    current_page: v.number(),
    last_page: v.number(),
  }),
  state: v.object({ sort: textOrNull }),
  /** Totals of all filtered rows. They differ from list to list, so the list's own screen draws them. */
  summary: v.nullish(v.record(v.string(), v.unknown()), null),
});

/** The response to a query that the site refuses. */
export const listRefusalShape = v.object({
  outcome: v.literal('refusal'),
  table: planShape,
  errors: v.record(v.string(), v.array(v.string())),
});

export const listAnswerShape = v.variant('outcome', [pageShape, listRefusalShape]);

export type ListAnswer = v.InferOutput<typeof listAnswerShape>;
export type ListPage = v.InferOutput<typeof pageShape>;
export type ListPlan = v.InferOutput<typeof planShape>;
export type ListColumn = v.InferOutput<typeof columnShape>;
export type ListFilter = v.InferOutput<typeof filterShape>;
export type ListRow = v.InferOutput<typeof rowShape>;
export type RowCall = v.InferOutput<typeof rowCallShape>;
