import { cn } from '@velmora/core/look/cn';
import { dragTip, expressionFor, pillLabel } from '@velmora/core/workflow/node-data/data-path';
import {
  columnsOf,
  dataCell,
  MOST_COLUMNS,
  type DataColumn,
} from '@velmora/core/workflow/node-data/table-columns';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { memo, useMemo, useState, type PointerEvent } from 'react';
import { useFieldDrag } from '../field-drag-context';
import { DataListEnd } from './data-list-end';
import { DataEmptyLine, DataNotice } from './data-notice';
import { DATA_EMPTY, DATA_TRUNCATED, FIELDS_CUT } from './data-pane-words';

const CELL_CLASS = 'border-r border-b border-line px-2.5 py-2 align-top';

export interface DataViewProps {
  items: readonly unknown[];
  truncated: boolean;
  draggable: boolean;
  root: string;
}

/**
 * A table with one row for each item. Dragging any cell inserts its column and not its value, because the form applies
 * to every item.
 */
export function DataTableView({ items, truncated, draggable, root }: DataViewProps) {
  const drag = useFieldDrag();
  const allColumns = useMemo(() => columnsOf(items), [items]);
  const columns = useMemo(
    () =>
      allColumns.slice(0, MOST_COLUMNS).map((column): DrawnColumn => ({
        ...column,
        tip: draggable ? dragTip([column.key], root) : undefined,
      })),
    [allColumns, draggable, root],
  );
  const { drawnCount, drawMore } = useDrawnCount(items.length);

  const notices = (
    <>
      {truncated && <DataNotice>{DATA_TRUNCATED}</DataNotice>}
      {allColumns.length > MOST_COLUMNS && <DataNotice>{FIELDS_CUT}</DataNotice>}
    </>
  );
  if (items.length === 0) {
    return (
      <>
        {notices}
        <DataEmptyLine>{DATA_EMPTY}</DataEmptyLine>
      </>
    );
  }

  const startDrag = ({ target, nativeEvent }: PointerEvent) => {
    const at = (target as Element).closest<HTMLElement>('[data-column]')?.dataset.column;
    const column = at === undefined ? undefined : columns[Number(at)];
    if (!column) return;
    const path = [column.key];
    drag.getState().start(nativeEvent, { text: expressionFor(path, root), label: pillLabel(path) });
  };
  const handleClass = draggable ? 'cursor-grab select-none hover:bg-primary-wash hover:text-primary-ink' : '';
  return (
    <>
      {notices}
      <TooltipBox>
        <div className="min-h-0 flex-1 overflow-auto" onPointerDown={draggable ? startDrag : undefined}>
          <table className="border-separate border-spacing-0 bg-surface-3">
            <thead className="sticky top-0 z-1 bg-surface-4 text-left text-muted">
              <tr>
                <th scope="col" className={cn(CELL_CLASS, 'text-right font-normal')}>
                  #
                </th>
                {columns.map(({ key, isNumeric, tip }, at) => (
                  <th
                    key={key}
                    scope="col"
                    data-column={at}
                    data-tip={tip}
                    className={cn(CELL_CLASS, 'font-normal', isNumeric && 'text-right', handleClass)}
                  >
                    <span className="line-clamp-2 max-w-60 min-w-max break-words">{key}</span>
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {items.slice(0, drawnCount).map((item, at) => (
                // oxlint-disable-next-line react/no-array-index-key -- an item has no id
                <DataRow key={at} number={at + 1} item={item} columns={columns} handleClass={handleClass} />
              ))}
            </tbody>
          </table>
          {drawnCount < items.length && <DataListEnd onReached={drawMore} batchKey={drawnCount} />}
        </div>
      </TooltipBox>
    </>
  );
}

interface DrawnColumn extends DataColumn {
  /** Says what a drag inserts. */
  tip: string | undefined;
}

interface DataRowProps {
  number: number;
  item: unknown;
  columns: readonly DrawnColumn[];
  handleClass: string;
}

const DataRow = memo(function DataRow({ number, item, columns, handleClass }: DataRowProps) {
  return (
    <tr>
      <td className={cn(CELL_CLASS, 'text-right text-xs/5 text-muted')}>{number}</td>
      {columns.map(({ key, isNumeric, tip }, at) => (
        <td
          key={key}
          data-column={at}
          data-tip={tip}
          className={cn(CELL_CLASS, 'whitespace-pre-wrap', handleClass)}
        >
          <DataCellText item={item} column={key} isNumeric={isNumeric} />
        </td>
      ))}
    </tr>
  );
});

interface DataCellTextProps {
  item: unknown;
  column: string;
  isNumeric: boolean;
}

function DataCellText({ item, column, isNumeric }: DataCellTextProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { text, isTooLong } = useMemo(() => dataCell(item, column, isOpen), [item, column, isOpen]);
  const textClass = cn('block w-max max-w-80 break-words', isNumeric && 'ml-auto');
  if (!isTooLong) return <span className={textClass}>{text}</span>;
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      onClick={() => setIsOpen(!isOpen)}
      className={cn(textClass, 'cursor-pointer text-left whitespace-pre-wrap')}
    >
      {text}
    </button>
  );
}
