import { noneWords, loadedRead, wordsForNoRows } from '@velmora/core/async/read';
import { schemaKeys } from '@velmora/core/workflow/node-data/schema';
import { schemaListOf } from '@velmora/core/workflow/node-data/schema-list';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { StatusText } from '@velmora/ui/form/status-text';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useCallback, useMemo, useState } from 'react';
import { DataListEnd } from './data-list-end';
import { DataEmptyLine, DataNotice } from './data-notice';
import { FIELDS_CUT } from './data-pane-words';
import { DataSchemaRow } from './data-schema-row';
import type { DataViewProps } from './data-table-view';
import { ItemPicker } from './item-picker';

const SCHEMA_EMPTY = noneWords('沒有可以看的欄位。');
const schemaNoMatchText = (search: string) => noneWords(`找不到符合「${search.trim()}」的欄位。`);
const ITEMS_TRUNCATED = '這次執行的資料太大，存的時候被裁過，所以欄位可能不齊全。';

export interface DataSchemaViewProps extends DataViewProps {
  search: string;
}

/** All fields of the items, with the values of one of them. */
export function DataSchemaView({ items, truncated, search, draggable, root }: DataSchemaViewProps) {
  const { collapsed, at, toggle, pick } = useSchemaView(items);
  const list = useMemo(
    () => schemaListOf(items, { at, collapsed, search, root }),
    [items, at, collapsed, search, root],
  );
  const { drawnCount, drawMore } = useDrawnCount(list.rows.length);
  const notice = list.cut ? FIELDS_CUT : truncated ? ITEMS_TRUNCATED : '';
  return (
    <div className="min-h-0 flex-1 overflow-auto">
      {list.pick && (
        <div className="sticky top-0 z-1 flex items-center justify-between gap-2 bg-surface-4 px-4 py-2 text-xs text-muted">
          顯示第幾筆資料
          <ItemPicker pick={list.pick} label="選擇要看第幾筆資料" onPick={pick} />
        </div>
      )}
      {(list.empty || list.noMatch) && (
        <DataEmptyLine>
          {wordsForNoRows(loadedRead([]), list.empty ? SCHEMA_EMPTY : schemaNoMatchText(search))}
        </DataEmptyLine>
      )}
      {list.countLine && (
        <StatusText size="xs" role="status" className="px-4 py-1.5">
          {list.countLine}
        </StatusText>
      )}
      <TooltipBox>
        <ul className="px-3 py-1">
          {list.rows.slice(0, drawnCount).map((row) => (
            <DataSchemaRow
              key={row.id}
              row={row}
              collapsed={list.collapsed.has(row.id)}
              draggable={draggable}
              onToggle={toggle}
            />
          ))}
        </ul>
      </TooltipBox>
      {drawnCount < list.rows.length && <DataListEnd onReached={drawMore} batchKey={drawnCount} />}
      {notice && <DataNotice>{notice}</DataNotice>}
    </div>
  );
}

const ALL_OPEN: ReadonlySet<string> = new Set();

/** The folded fields and the chosen item. Both are reset for data with other keys, but not while a run adds items. */
function useSchemaView(items: readonly unknown[]) {
  const keys = useMemo(() => schemaKeys(items), [items]);
  const [held, setHeld] = useState({ keys, collapsed: ALL_OPEN, at: 0 });
  const { collapsed, at } = held.keys === keys ? held : { collapsed: ALL_OPEN, at: 0 };

  const change = useCallback(
    (next: (now: { collapsed: ReadonlySet<string>; at: number }) => Partial<typeof held>) =>
      setHeld((now) => {
        const current = now.keys === keys ? now : { keys, collapsed: ALL_OPEN, at: 0 };
        return { ...current, ...next(current) };
      }),
    [keys],
  );
  const toggle = useCallback(
    (id: string) => change((now) => ({ collapsed: toggled(now.collapsed, id) })),
    [change],
  );
  return { collapsed, at, toggle, pick: (place: number) => change(() => ({ at: place })) };
}

function toggled(collapsed: ReadonlySet<string>, id: string): ReadonlySet<string> {
  const next = new Set(collapsed);
  if (!next.delete(id)) next.add(id);
  return next;
}
