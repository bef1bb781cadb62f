import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { viewKeyEntries } from '../../table-view/view-ref';
import { TABLE_PATH } from '../table/table-endpoints';

const names = v.array(v.string());
const noNames = v.nullish(names, () => []);
const namesByField = v.nullish(v.record(v.string(), names), () => ({}));

/** Both are null while the site does not tell. */
const transferInfoShape = v.object({
  /** The rows that an export gives. */
  count: v.nullish(v.number(), null),
  /** The largest file that an import takes. */
  import_max_kb: v.nullish(v.number(), null),
});
export type TransferInfo = v.InferOutput<typeof transferInfoShape>;

/** What the site found in a file. Nothing is imported by that. */
const importFactsShape = v.object({
  import_id: idAsText,
  /** The columns that are a field of the table. */
  known_fields: names,
  row_count: v.number(),
  /** The columns that are none. */
  unknown_fields: noNames,
  /** Columns of a type that no import takes. */
  skipped_fields: v.nullish(v.array(v.object({ name: v.string(), type: v.string() })), () => []),
  /** What the person may not change: columns, and choices by the name of their field. */
  not_editable_fields: noNames,
  not_editable_options: namesByField,
  /** Choices that the table does not have, by the name of their field. */
  unknown_options: namesByField,
  /** How each text of a 人員 column was matched: `email`, `name`, `name_many` or `none`. */
  people: v.nullish(v.record(v.string(), v.string()), () => ({})),
});
export type ImportFacts = v.InferOutput<typeof importFactsShape>;

const importSettingsShape = v.object({
  options: v.picklist(['add', 'ignore']),
  /** The ways in which a text may match a person. */
  people: v.array(v.picklist(['email', 'name'])),
});
export type ImportSettings = v.InferOutput<typeof importSettingsShape>;

const importWarningShape = v.object({
  kind: v.string(),
  field: v.nullish(v.string(), null),
  detail: v.nullish(v.string(), null),
  count: v.number(),
});
export type ImportWarning = v.InferOutput<typeof importWarningShape>;

const importRunShape = v.object({
  id: idAsText,
  /** `queued`, `running`, `finished` or `failed`. */
  status: v.string(),
  user: v.nullish(v.object({ name: v.string() }), null),
  created_at: v.string(),
  /** What the import added. */
  counts: v.nullish(v.object({ rows: v.nullish(v.number(), 0), options: v.nullish(v.number(), 0) }), () => ({
    rows: 0,
    options: 0,
  })),
  failure_reason: v.nullish(v.string(), null),
  warnings: v.nullish(rowsOf(importWarningShape), () => []),
});
export type ImportRun = v.InferOutput<typeof importRunShape>;

const viewKeys = v.object(viewKeyEntries);

export const transferEndpoints = {
  info: endpoint({
    method: 'GET',
    path: `${TABLE_PATH}/transfer`,
    query: viewKeys,
    answer: transferInfoShape,
  }),
  /** Returns the address at which the CSV file is downloaded. */
  export: endpoint({
    method: 'POST',
    path: `${TABLE_PATH}/export`,
    body: v.object({ ...viewKeyEntries, people: v.picklist(['email', 'name']) }),
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: v.object({ url: v.string() }),
  }),
  check: endpoint({
    method: 'POST',
    path: `${TABLE_PATH}/imports/check`,
    form: v.object({ ...viewKeyEntries, file: v.blob() }),
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: importFactsShape,
  }),
  /** The import then runs in the background. One that is started again, since the response was lost, runs once. */
  start: endpoint({
    method: 'POST',
    path: `${TABLE_PATH}/imports`,
    body: v.object({ ...importSettingsShape.entries, import_id: v.string() }),
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  /** The latest first. */
  runs: endpoint({
    method: 'GET',
    path: `${TABLE_PATH}/imports`,
    answer: v.object({ data: rowsOf(importRunShape) }),
  }),
};
