import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { viewKeyEntries } from '../../table-view/view-ref';
import { TABLE_PATH } from '../table/table-endpoints';

const names = v.array(v.string());
const noNames = v.nullish(names, () => []);
const namesByField = v.nullish(v.record(v.string(), names), () => ({}));

/** A number that the site does not send is null. */
const transferInfoShape = v.object({
  /** The number of rows that an export contains. */
  count: v.nullish(v.number(), null),
  /** The size limit for the file of an import. */
  import_max_kb: v.nullish(v.number(), null),
});
export type TransferInfo = v.InferOutput<typeof transferInfoShape>;

/** The result of checking a file. Nothing is imported yet. */
const importFactsShape = v.object({
  import_id: idAsText,
  /** The columns that match a field of the table. */
  known_fields: names,
  row_count: v.number(),
  /** The columns that match no field. */
  unknown_fields: noNames,
  /** The columns whose type cannot be imported. */
  skipped_fields: v.nullish(v.array(v.object({ name: v.string(), type: v.string() })), () => []),
  /** The fields that the person may not change, and the options that they may not use, by field name. */
  not_editable_fields: noNames,
  not_editable_options: namesByField,
  /** New options that the table does not have yet, by field name. */
  unknown_options: namesByField,
  /** How each person in the file was found: `email`, `name`, `name_many` or `none`. */
  people: v.nullish(v.record(v.string(), v.string()), () => ({})),
});
export type ImportFacts = v.InferOutput<typeof importFactsShape>;

const importSettingsShape = v.object({
  options: v.picklist(['add', 'ignore']),
  /** Whether people are found by email address, by name, or both. */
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
  /** `queued`, `running`, `finished` or `failed`. */
  status: v.string(),
  user: v.nullish(v.object({ name: v.string() }), null),
  created_at: v.string(),
  /** The number of rows and options that were added. */
  counts: v.nullish(v.object({ rows: v.nullish(v.number(), 0), options: v.nullish(v.number(), 0) }), () => ({
    rows: 0,
    options: 0,
  })),
  failure_reason: v.nullish(v.string(), null),
  warnings: v.nullish(rowsOf(importWarningShape), () => []),
});
export type ImportRun = v.InferOutput<typeof importRunShape>;

const viewKeysShape = v.object(viewKeyEntries);

export const transferEndpoints = {
  info: endpoint({
    method: 'GET',
    path: `${TABLE_PATH}/transfer`,
    query: viewKeysShape,
    answer: transferInfoShape,
  }),
  /** Returns the address for downloading the CSV file. */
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
  /** Starts the import, which continues in the background. */
  start: endpoint({
    method: 'POST',
    path: `${TABLE_PATH}/imports`,
    body: v.object({ ...importSettingsShape.entries, import_id: v.string() }),
    whenLost: 'look',
    answer: 'none',
  }),
  /** The newest import comes first. */
  runs: endpoint({
    method: 'GET',
    path: `${TABLE_PATH}/imports`,
    answer: v.object({ data: rowsOf(importRunShape) }),
  }),
};
