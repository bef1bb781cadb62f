import * as v from 'valibot';
import { clientKeyEntry } from '../../http/client-key';
import { filterLinesWireShape } from '../../custom-table/row-filter/row-filter-wire';
import { ROW_STATES } from '../../custom-table/row-filter/row-state';
import { endpoint, idAsText } from '../../http/endpoint';
import { VIEW_LIST_PATHS } from '../../table-view/view-list-paths';

/** The most rows that one Bulk Change takes. The site refuses more. */
export const BULK_MOST_ROWS = 5000;

export const BULK_STEPS = ['edit_field', 'trash', 'restore', 'force_delete'] as const;
export type BulkStep = (typeof BULK_STEPS)[number];

export const BULK_MODES = ['replace', 'add', 'remove', 'clear'] as const;
/** How 編輯欄位 sets the field of each row. */
export type BulkMode = (typeof BULK_MODES)[number];

const ids = v.array(v.string());

/** The rows to change: named one by one, or found anew as the grid's own read finds them. */
const selectionEntries = {
  rows: v.optional(ids),

  matching: v.optional(v.literal(true)),
  view: v.optional(v.picklist(ROW_STATES)),
  filters: v.optional(filterLinesWireShape),
  search: v.optional(v.string()),
  /** Rows that match and are left out. */
  except: v.optional(ids),
  /**
   * How many rows the person saw counted, those of `except` included. The site refuses when more match by now: nobody
   * has seen the others.
   */
  row_count: v.optional(v.number()),
};

/** Only sent with `edit_field`. */
const settingsEntries = {
  field_id: v.optional(v.number()),
  mode: v.optional(v.picklist(BULK_MODES)),
  /** In the form of the field's own value. With `add` and `remove` a list; with `clear` absent. */
  value: v.optional(v.unknown()),
};

const selectionBodyShape = v.object(selectionEntries);
const settingsShape = v.object(settingsEntries);
export type BulkSelectionBody = v.InferInput<typeof selectionBodyShape>;
export type BulkSettings = v.InferInput<typeof settingsShape>;

/**
 * Starts a Bulk Change through a Dataset View. The site works on it in the background. A refusal is a 422 with one
 * sentence for the person in `message`.
 */
export const startBulkChangeEndpoint = endpoint({
  method: 'POST',
  path: `${VIEW_LIST_PATHS.dataset}/:id/bulk-changes`,
  body: v.object({
    step: v.picklist(BULK_STEPS),
    ...selectionEntries,
    ...settingsEntries,
    /** A change that is asked for again with the same key, since the response was lost, is not started twice. */
    ...clientKeyEntry,
  }),
  whenLost: 'again',
  answer: v.object({ id: idAsText }),
});
export type StartedBulkChange = v.InferOutput<typeof startBulkChangeEndpoint.answer>;

/** The event on the person's private channel that tells of each step of a Bulk Change. */
export const BULK_PROGRESS_EVENT = 'bulk-change.progress';

export const bulkWordShape = v.object({
  id: idAsText,
  dataset_view_id: idAsText,
  done: v.number(),
  total: v.number(),
  /** Only in the last event of a change. `failed` when the change stopped early. */
  report: v.optional(v.object({ title: v.string(), body: v.string(), failed: v.optional(v.boolean()) })),
});
export type BulkWord = v.InferOutput<typeof bulkWordShape>;
