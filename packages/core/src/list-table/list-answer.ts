import * as v from 'valibot';

import { rowsOf } from '../http/endpoint';

// The site decides everything about a List Table: its columns, filters, rows, and who may press which button.

const textOrNull = v.nullish(v.string(), null);
const listOf = <Row extends v.GenericSchema>(row: Row) => v.nullish(rowsOf(row), []);

const column = v.object({
  key: v.string(),
  label: v.string(),
  /** "text", "number", "datetime" or "points". */
  type: v.nullish(v.string(), 'text'),
  sortable: v.nullish(v.boolean(), false),
});

/** The Filter Kinds that this build draws. */
export const FILTER_KINDS = { pick: 'select', days: 'date_range' } as const;

const filter = v.object({
  key: v.string(),
  label: v.string(),
  type: v.string(),
  options: listOf(
    v.object({ value: v.pipe(v.union([v.string(), v.number()]), v.transform(String)), label: v.string() }),
  ),
});

const rowAction = v.object({
  key: v.string(),
  label: v.string(),
  tone: v.fallback(v.picklist(['plain', 'danger', 'warning']), 'plain'),
  icon: v.nullish(v.string(), ''),
});

const plan = v.object({
  columns: rowsOf(column),
  filters: listOf(filter),
  /** Null when the list cannot be searched. */
  search: v.nullish(v.object({ placeholder: v.nullish(v.string(), '') }), null),
  empty_text: v.nullish(v.string(), ''),
  row_actions: listOf(rowAction),
  /** The column that names a row, and before whose words its picture stands. */
  title_key: textOrNull,
  default_order: textOrNull,
});

const rowCall = v.object({
  /** The key of its Row Action. */
  key: v.string(),
  url: v.nullish(v.string(), ''),
  /** Null for an act that the screen carries out. With a method, the List Table sends the request itself. */
  method: textOrNull,
  /** What the form of a screen act opens on. */
  values: v.nullish(
    v.record(v.string(), v.fallback(v.nullable(v.union([v.string(), v.number()])), null)),
    {},
  ),
  confirm: v.nullish(
    v.object({ question: v.string(), detail: v.nullish(v.string(), ''), button: v.string() }),
    null,
  ),
});

/** Its other keys are those of the columns. */
const row = v.looseObject({
  id: v.union([v.string(), v.number()]),
  _picture: textOrNull,
  _calls: listOf(rowCall),
});

const page = v.object({
  outcome: v.literal('page'),
  table: plan,
  data: rowsOf(row),
  /** `current_page` is the page that was asked for, which may lie past the last. */
  meta: v.object({
    total: v.number(),
    per_page: v.number(),
    current_page: v.number(),
    last_page: v.number(),
  }),
  state: v.object({ sort: textOrNull }),
  /** Figures about the whole filtered set, which only the list's own screen understands. */
  summary: v.nullish(v.record(v.string(), v.unknown()), null),
});

const refusal = v.object({
  outcome: v.literal('refusal'),
  table: plan,
  errors: v.record(v.string(), v.array(v.string())),
});

export const listAnswerShape = v.variant('outcome', [page, refusal]);

export type ListAnswer = v.InferOutput<typeof listAnswerShape>;
export type ListPage = v.InferOutput<typeof page>;
export type ListPlan = v.InferOutput<typeof plan>;
export type ListColumn = v.InferOutput<typeof column>;
export type ListFilter = v.InferOutput<typeof filter>;
export type ListRow = v.InferOutput<typeof row>;
export type RowAction = v.InferOutput<typeof rowAction>;
export type RowCall = v.InferOutput<typeof rowCall>;
