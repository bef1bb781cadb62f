/*
 * Keeps the versions of a row's title, body and values, shows them to a reader and restores them.
 * Both showing and restoring start from `seenBy`, which works out the row, the view and the rights
 * of the person who asks, so an old version reveals or changes only what that person may see or
 * edit now. A restore writes values first, then title and body, and finally marks the affected
 * tables as changed.
 */
import { ROWS_PATH } from '@velmora/core/custom-data/row/row-endpoints';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { fieldTypeTraits } from '@velmora/core/custom-table/field/field-type-traits';
import { editsEntry, seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { ViewKeys } from '@velmora/core/table-view/view-ref';
import type { Site } from '../../kit/site';
import { defineHistory } from '../../shared/history/define-history';
import { doc, paragraph } from '../../shared/live-body/blocks';
import { allFields } from '../custom-table/stored-table';
import { markChanged } from './change-marks';
import { readValue } from './field-values';
import { rowAnswer } from './row-answer';
import { rowBody } from './row-body';
import { createRowReader, fieldsSeen } from './row-reader';
import { rowRights } from './row-rights';
import { sentItems } from './sent-value';
import { writeItems } from './write-values';

interface RowContent extends Record<string, unknown> {
  title: string;
  content: BodyDoc | null;
  /** The items of each value, by field id. */
  values: Record<string, unknown[]>;
}

/**
 * The body comes from the cached copy, so it is null while there is no copy.
 */
const contentOf = (site: Site, id: string): RowContent => {
  const { title, values } = site.tables.customRows.get(id)!;
  return { title, content: rowBody.copy(site, id).content, values };
};

export const rowHistory = defineHistory<RowContent>({
  name: 'custom-row',
  path: ROWS_PATH,
  // A person who can see the row only through a view can see its history too.
  rights: {
    may: rowRights.may,
    // Any right other than `view` is treated as a need to edit.
    require(site, personId, id, right) {
      const { ownerId } = createRowReader(site, personId).require(id, right === 'view' ? 'view' : 'edit');
      return { ownerId, projectId: null };
    },
  },
  groupMinutes: 10,
  content: contentOf,
  // The values are spread beside the title under their field ids, and the body is left out.
  shortTexts: ({ title, values }) => ({ title, ...values }),

  moreRecord(site, id, { title, content, values }, asked): Record<string, unknown> {
    const { reader, rights, fields } = seenBy(site, id, asked);
    // Fields that had no entry in this version are not listed.
    const held = fields.filter((field) => values[field.id]);
    const byField = (valueOf: (items: unknown[], field: CustomTableField) => unknown) =>
      Object.fromEntries(held.map((field) => [field.id, valueOf(values[field.id]!, field)]));
    // The keys of the stored values are text, so ids are converted before comparing. The search
    // covers all fields, not just those the reader sees, so a hidden field is not counted as gone.
    const isGone = (fieldId: string) => !allFields(site.tables).some((field) => String(field.id) === fieldId);

    return {
      content: {
        title: seesEntry(rights, 'title') ? title : null,
        content: seesEntry(rights, 'content') ? content : null,
        values: byField((items, { is_multiple }) => (is_multiple ? items : items[0])),
      },
      readable_values: byField((items, field) => sentItems(reader, items, field)),
      gone_fields: Object.keys(values).filter(isGone).length,
      // The fields that a restore by this reader does not change.
      locked_fields: held.filter((field) => !editsEntry(rights, tokenOf(field))).map(({ name }) => name),
    };
  },

  restore(site, id, { title, content, values }, asked) {
    const { reader, row, view, rights, fields } = seenBy(site, id, asked);
    const restored = new Map<CustomTableField, unknown[]>();
    const skipped: string[] = [];
    // A field without an entry in the old version is restored as empty, which clears its present
    // value. If `readValue` returns a text, the old value is not accepted any more: the field is
    // named in `skipped` and keeps its present value while the others are restored.
    for (const field of fields.filter((each) => editsEntry(rights, tokenOf(each)))) {
      const items = readValue(site, field, asWritten(values[field.id] ?? [], field));
      if (typeof items === 'string') skipped.push(field.name);
      else restored.set(field, items);
    }
    // Writing can change other tables too, through the other sides of links, so the ids are kept
    // for the marks below.
    const changedTables = writeItems(site, id, restored);
    if (editsEntry(rights, 'title')) site.tables.customRows.patch(id, { title });
    // The window that requested the restore writes the body into the log. If it is closed before that, the mark makes
    // the next window do it.
    const body = content ?? doc(paragraph());
    // An equal body is not stored again, and the table's bodies are then not marked as changed.
    const changesBody =
      editsEntry(rights, 'content') && !holdsSameData(contentOf(site, id).content ?? body, body);
    if (changesBody) rowBody.storeCopy(site, id, body, true);

    site.tables.customRows.patch(id, { updatedAt: site.time() });
    for (const tableId of changedTables) markChanged(site, tableId, 'rows');
    if (changesBody) markChanged(site, row.tableId, 'bodies');
    // The row is fetched again because `row` was read before the writes.
    return { skipped, body, row: rowAnswer(reader, site.tables.customRows.get(id)!, { view }) };
  },
});

const tokenOf = ({ id }: CustomTableField) => fieldTokenOf(id);

/**
 * Stored values are always lists, but a field for one value is written without the list: `['a']`
 * becomes `'a'`, and an empty list becomes null.
 */
const asWritten = (items: unknown[], { is_multiple: isMultiple }: CustomTableField) =>
  isMultiple ? items : (items[0] ?? null);

/** The fields that a person fills, as far as the reader sees them through the view that the request names. */
function seenBy(site: Site, id: string, { personId, keys }: { personId: string; keys: ViewKeys }) {
  // Only the right to view is required here; `restore` checks the right to edit for each entry.
  const reader = createRowReader(site, personId);
  const row = reader.require(id, 'view');
  const view = reader.viewNamed(keys);
  const rights = reader.rightsFor(row, view);
  const fields = fieldsSeen(site.tables.customTables.get(row.tableId)!, rights);
  return {
    reader,
    row,
    view,
    rights: rights?.fields,
    fields: fields.filter(({ type }) => fieldTypeTraits(type).takesWrites),
  };
}
