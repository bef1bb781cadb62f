import * as v from 'valibot';
import { filterLinesWireShape } from '../../custom-table/row-filter/row-filter-wire';
import { ROW_STATES } from '../../custom-table/row-filter/row-state';
import { endpoint, idAsText } from '../../http/endpoint';
import { VIEW_LIST_PATHS } from '../../table-view/view-list-paths';

/** The highest number of rows in one bulk change. The site refuses more. */
export const BULK_MOST_ROWS = 5000;

const BULK_STEPS = ['edit_field', 'trash', 'restore', 'force_delete'] as const;
export type BulkStep = (typeof BULK_STEPS)[number];

const BULK_MODES = ['replace', 'add', 'remove', 'clear'] as const;
/** How 編輯欄位 changes the field of each row. */
export type BulkMode = (typeof BULK_MODES)[number];

const ids = v.array(v.string());

/** The rows to change: either their ids, or the view, filter and search with which the site finds them. */
const selectionEntries = {
  rows: v.optional(ids),

  matching: v.optional(v.literal(true)),
  view: v.optional(v.picklist(ROW_STATES)),
  filters: v.optional(filterLinesWireShape),
  search: v.optional(v.string()),
  /** The ids of matching rows that are left out. */
  except: v.optional(ids),
};

/** Only sent with `edit_field`. */
const settingsEntries = {
  field_id: v.optional(v.number()),
  mode: v.optional(v.picklist(BULK_MODES)),
  /** In the same form as the field's value. A list for `add` and `remove`, and missing for `clear`. */
  value: v.optional(v.unknown()),
};

const selectionBodyShape = v.object(selectionEntries);
const settingsShape = v.object(settingsEntries);
export type BulkSelectionBody = v.InferInput<typeof selectionBodyShape>;
export type BulkSettings = v.InferInput<typeof settingsShape>;

/**
 * Starts a bulk change in a view. The site works on it in the background. If it refuses, it responds with 422 and a
 * `message` for the person.
 */
export const startBulkChangeEndpoint = endpoint({
  method: 'POST',
  path: `${VIEW_LIST_PATHS.dataset}/:id/bulk-changes`,
  body: v.object({
    step: v.picklist(BULK_STEPS),
    ...selectionEntries,
    ...settingsEntries,
  }),
  whenLost: 'look',
  answer: v.object({ id: idAsText }),
});
export type StartedBulkChange = v.InferOutput<typeof startBulkChangeEndpoint.answer>;

/** The data of an event on the person's private channel that reports the progress of a bulk change. */
export const bulkProgressShape = v.object({
  id: idAsText,
  dataset_view_id: idAsText,
  done: v.number(),
  total: v.number(),
  /** Only in the last event. `failed` is set if the change ended early. */
  report: v.optional(v.object({ title: v.string(), body: v.string(), failed: v.optional(v.boolean()) })),
});
export type BulkProgressMessage = v.InferOutput<typeof bulkProgressShape>;
