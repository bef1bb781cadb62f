/*
 * Draws one history record of a row read-only: its title, fields, a line about gone fields and its
 * body. The cells describe the table as it is now, while the values come from the record, so
 * fields that have since left the table have no cell and are only counted in `gone_fields`. Each
 * part is left out when it has nothing to show.
 */
import {
  goneFieldsLine,
  isRowHistoryRecord,
  rowHistoryValues,
} from '@velmora/core/custom-data/row-modal/row-history';
import type { RowModalCell } from '@velmora/core/custom-table/field-layout/row-layout';
import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { StatusText } from '@velmora/ui/form/status-text';
import { LinkedRowOpenerContext } from '../../custom-table/field-input/row-contexts';
import { HistoryBodyView } from '../../history/history-body-view';
import { RowModalFields } from '../view/row-modal-fields';

export interface RowHistoryContentProps {
  record: WholeHistoryRecord;
  /** The current fields of the table. */
  cells: readonly RowModalCell[];
}

/** An old version of a row. */
export function RowHistoryContent({ record, cells }: RowHistoryContentProps) {
  // The record type is wider than a row's record. This check narrows it, so `content` and
  // `gone_fields` can be read below; another kind of record draws nothing.
  if (!isRowHistoryRecord(record)) return null;
  // Title and body are tested against null, so an empty body still reaches `HistoryBodyView`. A
  // count of 0 draws no line, a count of 2 draws `goneFieldsLine(2)`.
  const { content, gone_fields: goneFields } = record;
  return (
    <div className="flex flex-col gap-3 [--editor-gutter:0]">
      {content.title !== null && <h3 className="text-2xl font-semibold wrap-anywhere">{content.title}</h3>}
      {cells.length > 0 && (
        // Without an opener, the linked rows of the old version cannot be opened.
        <LinkedRowOpenerContext value={null}>
          <RowModalFields
            readonly
            cells={cells}
            values={rowHistoryValues(record)}
            placement="above"
            onChange={() => {}}
          />
        </LinkedRowOpenerContext>
      )}
      {goneFields > 0 && <StatusText size="xs">{goneFieldsLine(goneFields)}</StatusText>}
      {content.content !== null && <HistoryBodyView recordId={record.id} body={content.content} />}
    </div>
  );
}
