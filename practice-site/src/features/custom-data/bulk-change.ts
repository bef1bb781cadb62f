/*
 * Applies one change to many rows of a dataset view: editing a field, trashing, restoring or
 * deleting for good. The route collects the ids and prepares a function that changes one row, then
 * answers with an id while changeAll works through the rows in batches. Progress goes to the
 * person's live channel under that id, and the table's channel hears when the run has ended. A
 * refused row is skipped, not fatal, because rights are checked again for each row.
 */
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import {
  BULK_MOST_ROWS,
  startBulkChangeEndpoint,
  type BulkMode,
  type BulkSelectionBody,
  type BulkStep,
  type BulkProgressMessage,
} from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { bulkModes } from '@velmora/core/dataset/bulk-change/bulk-field';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { randomUUID } from 'node:crypto';
import { channelOfPerson } from '../../kit/live-channel';
import { found, Refusal, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import type { StoredView } from '../table-view/stored-view';
import { readValue } from './field-values';
import { deleteRowForGood, saveValues, tellOfChange } from './row-changes';
import { createRowReader, fieldsSeen, type RowReader } from './row-reader';
import { findRows } from './rows-list/find-rows';
import type { StoredRow } from './stored-row';
import { isRequired } from './write-values';

/** After this many rows, the site reports the progress and handles other requests. */
const ROWS_AT_ONCE = 50;

/** Changes one row, or throws the refusal of a row that the person may not change. */
type ChangesRow = (reader: RowReader, row: StoredRow) => void;

export const bulkChangeRoute = serve(startBulkChangeEndpoint, ({ person, params, body }, site) => {
  const reader = createRowReader(site, person.id);
  const view = found(reader.viewNamed({ view_kind: 'dataset', view_id: params.id }));
  // The ids are fixed here, so rows that start to match during the run are not included.
  const ids = selectedIds(reader, view, body);
  if (ids.length > BULK_MOST_ROWS) return refusal(422, BULK_WORDS.overLimit);
  if (ids.length === 0) return refusal(422, '沒有可以處理的資料。');

  // editOf checks the field, mode and value now, so a bad choice is refused in the reply instead
  // of failing on each row later.
  const change = body.step === 'edit_field' ? editOf(reader, view, body) : STEPS[body.step](site);
  const id = randomUUID();
  site.run(() => changeAll(site, person.id, view, { id, step: body.step, ids, change }));
  return { id };
});

/**
 * Without "matching", the ids sent are taken as they are, and changeAll checks each row later.
 * With it, the view's filters and search are run again here and the rows in "except" are taken
 * out.
 */
function selectedIds(reader: RowReader, view: StoredView, body: BulkSelectionBody): string[] {
  const { matching, rows = [], view: state = 'rows', filters, search, except = [] } = body;
  if (!matching) return rows;
  const found = findRows(reader, { view: state, dataset_view: view.id, filters, search }).rows;
  const left = new Set(except);
  return found.map(({ id }) => id).filter((id) => !left.has(id));
}

const STEPS: Record<Exclude<BulkStep, 'edit_field'>, (site: Site) => ChangesRow> = {
  trash:
    (site) =>
    (reader, { id }) => {
      reader.require(id, 'delete');
      tellOfChange(site, id, ['state'], null, { trashedAt: site.time() });
    },
  restore:
    (site) =>
    (reader, { id }) => {
      reader.require(id, 'delete', true);
      tellOfChange(site, id, ['state'], null, { trashedAt: null });
    },
  force_delete:
    (site) =>
    (reader, { id }) => {
      // Needs the delete right on the row and, on top of it, the reader's consent to deleting
      // forever.
      if (!reader.mayDeleteForever(reader.require(id, 'delete', true))) throw refusal(403, '');
      deleteRowForGood(site, id);
    },
};

interface Settings {
  field_id?: number | undefined;
  mode?: BulkMode | undefined;
  value?: unknown;
}

function editOf(
  reader: RowReader,
  view: StoredView,
  { field_id: fieldId, mode, value }: Settings,
): ChangesRow {
  const { site } = reader;
  const table = site.tables.customTables.get(view.tableId)!;
  // Only fields that the person sees in this view are searched, so a hidden field is refused like
  // one that doesn't exist.
  const field = fieldsSeen(table, reader.rightsIn(view.id)).find(({ id }) => id === fieldId);
  const token = fieldTokenOf(fieldId ?? 0);
  if (!field || !mode || !bulkModes(field, isRequired(view, token)).includes(mode))
    throw refusal(422, BULK_WORDS.noField);
  // readValue returns a list of items, or a text that says why the value is refused. Clearing
  // ignores any value sent.
  const given = mode === 'clear' ? [] : readValue(site, field, value);
  if (typeof given === 'string') throw refusal(422, given);
  if (given.length === 0 && mode !== 'clear' && field.type !== 'checkbox')
    throw refusal(422, '請先選擇要套用的值。');

  // Uses the reader passed in for each batch, not the one from the request, so rights lost
  // meanwhile take effect.
  return (rowReader, { id }) => {
    const row = rowReader.require(id, 'edit');
    saveValues(rowReader, row, { [field.id]: nextValue(rowReader, row, field, mode, given) }, view);
  };
}

function nextValue(
  reader: RowReader,
  row: StoredRow,
  field: CustomTableField,
  mode: BulkMode,
  given: unknown[],
): unknown {
  const { tables } = reader.site;
  const isSeen = (id: unknown) => {
    const linked = tables.customRows.get(String(id));
    return !!linked && reader.sees(linked);
  };
  const held = (row.values[field.id] ?? []).filter((item) => field.type !== 'relation' || isSeen(item));
  // If a row holds a and b, and b and c are given: replace leaves b, c; add leaves a, b, c; remove
  // leaves a; clear leaves nothing.
  const next = {
    replace: given,
    clear: [],
    add: [...held, ...given.filter((item) => !held.includes(item))],
    remove: held.filter((item) => !given.includes(item)),
  }[mode];
  // A field for one value stores the item itself, or null when nothing is left.
  return field.is_multiple ? next : (next[0] ?? null);
}

async function changeAll(
  site: Site,
  personId: string,
  view: StoredView,
  { id, step, ids, change }: { id: string; step: BulkStep; ids: string[]; change: ChangesRow },
): Promise<void> {
  const say = (done: number, report?: BulkProgressMessage['report']) =>
    site.live.broadcast(channelOfPerson(personId), 'bulk-change.progress', {
      id,
      dataset_view_id: view.id,
      done,
      total: ids.length,
      ...(report && { report }),
    } satisfies BulkProgressMessage);

  let changed = 0;
  let report: BulkProgressMessage['report'];
  try {
    // 120 rows run as 50, 50 and 20, with progress reported at 0, 50 and 100, and at 120 by the
    // last message.
    for (let done = 0; done < ids.length; done += ROWS_AT_ONCE) {
      say(done);
      await site.pause(200);
      // The person's rights may have changed meanwhile.
      const reader = createRowReader(site, personId);
      for (const rowId of ids.slice(done, done + ROWS_AT_ONCE)) {
        const row = site.tables.customRows.get(rowId);
        // The row is read afresh, so one that was deleted or is in another table is skipped.
        if (row?.tableId === view.tableId && isAccepted(() => change(reader, row))) changed += 1;
      }
    }
    // Counts refused, missing and foreign rows together: 120 ids with 117 changed gives 3 skipped.
    const skipped = ids.length - changed;
    report = {
      title: changed > 0 ? `${LABELS[step]}完成` : '沒有改變任何資料',
      body: `已處理 ${changed} 列${skipped > 0 ? `，略過 ${skipped} 列` : ''}。`,
    };
  } finally {
    // Runs after an error too. The report is then still unset, so the message says that the run
    // failed and how many rows were changed; those rows keep their change.
    say(
      ids.length,
      report ?? { title: `${LABELS[step]}沒有完成`, body: `只處理了 ${changed} 列。`, failed: true },
    );
    site.live.broadcast(tableChannelName(view.tableId), 'bulk-change.finished', { id });
  }
}

const LABELS: Record<BulkStep, string> = {
  edit_field: BULK_WORDS.editField,
  trash: BULK_WORDS.trash,
  restore: BULK_WORDS.restore,
  force_delete: BULK_WORDS.forceDelete,
};

/**
 * Only a Refusal means a skipped row. Any other error is thrown on and ends the run.
 */
function isAccepted(change: () => void): boolean {
  try {
    change();
    return true;
  } catch (error) {
    if (error instanceof Refusal) return false;
    throw error;
  }
}
