import { VARIABLES_GROUP_ID } from '@velmora/core/workflow/node-data/ancestor-groups';
import {
  flattenGroups,
  type GroupHeader,
  type SchemaGroup,
} from '@velmora/core/workflow/node-data/schema-groups';
import { collapsedWhileSearching } from '@velmora/core/workflow/node-data/schema-rows';
import { Icon } from '@velmora/ui/button/icon';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useMemo } from 'react';
import { DataListEnd } from './data-list-end';
import { DataEmptyLine, DataNotice } from './data-notice';
import { FIELDS_CUT, itemCountText } from './data-pane-words';
import { DataSchemaRow } from './data-schema-row';
import { ItemPicker } from './item-picker';
import { PaneNote } from './pane-note';

const NOTHING_BEFORE = '這個節點前面沒有接任何節點。';

export interface InputSchemaViewProps {
  groups: readonly SchemaGroup[];
  /** The folded nodes and fields. */
  collapsed: ReadonlySet<string>;
  search: string;
  draggable: boolean;
  onToggle: (id: string) => void;
  /** Called with the node for which an item was chosen, and the index of that item. */
  onPick: (header: string, at: number) => void;
  /** Reads the items again after a failure. */
  onReadAgain?: (() => void) | undefined;
}

/** The 結構 view of 「輸入資料」: the fields of every node before the open one, with a heading for each node. */
export function InputSchemaView(props: InputSchemaViewProps) {
  const { groups, collapsed, search, draggable, onToggle, onPick, onReadAgain } = props;
  const shownCollapsed = useMemo(() => collapsedWhileSearching(collapsed, search), [collapsed, search]);
  const { lines, cut } = useMemo(
    () => flattenGroups(groups, { collapsed: shownCollapsed, search }),
    [groups, shownCollapsed, search],
  );
  const { drawnCount, drawMore } = useDrawnCount(lines.length);
  const hasNodes = groups.some(({ id }) => id !== VARIABLES_GROUP_ID);
  return (
    <div className="min-h-0 flex-1 overflow-auto">
      {!hasNodes && <DataEmptyLine>{NOTHING_BEFORE}</DataEmptyLine>}
      <TooltipBox>
        <ul className="px-3">
          {lines
            .slice(0, drawnCount)
            .map((line) =>
              line.kind === 'header' ? (
                <SchemaHeader
                  key={line.id}
                  header={line}
                  onToggle={onToggle}
                  onPick={onPick}
                  onReadAgain={onReadAgain}
                />
              ) : (
                <DataSchemaRow
                  key={line.row.id}
                  row={line.row}
                  collapsed={shownCollapsed.has(line.row.id)}
                  draggable={draggable}
                  onToggle={onToggle}
                />
              ),
            )}
        </ul>
      </TooltipBox>
      {drawnCount < lines.length && <DataListEnd onReached={drawMore} batchKey={drawnCount} />}
      {cut && <DataNotice>{FIELDS_CUT}</DataNotice>}
    </div>
  );
}

interface SchemaHeaderProps extends Pick<InputSchemaViewProps, 'onToggle' | 'onPick' | 'onReadAgain'> {
  header: GroupHeader;
}

function SchemaHeader({ header, onToggle, onPick, onReadAgain }: SchemaHeaderProps) {
  const { id, title, hint, iconHtml, itemCount, collapsed, note, pick } = header;
  return (
    <li className="-mx-3 border-t border-line px-3 py-1.5 first:border-t-0">
      <div className="flex min-h-8 items-center gap-2">
        <button
          type="button"
          aria-label={`${collapsed ? '展開' : '收合'} ${title}`}
          aria-expanded={!collapsed}
          onClick={() => onToggle(id)}
          className="flex min-h-8 min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-md text-left"
        >
          <Icon name={collapsed ? 'chevronRight' : 'chevronDown'} className="w-5 shrink-0 text-muted" />
          {iconHtml && (
            // This is safe, because the drawings are the program's own, and the site only sends their names.
            <span
              className="inline-flex shrink-0 text-base text-primary-ink"
              dangerouslySetInnerHTML={{ __html: iconHtml }}
            />
          )}
          <span className="truncate font-semibold">{title}</span>
          {hint && <span className="shrink-0 text-xs text-muted">{hint}</span>}
        </button>
        {pick ? (
          <ItemPicker
            pick={pick}
            label={`選擇「${title}」要看第幾筆資料`}
            onPick={(at) => onPick(id, at)}
            className="shrink-0"
          />
        ) : (
          itemCount !== null && (
            <span className="shrink-0 text-xs text-muted">{itemCountText(itemCount)}</span>
          )
        )}
      </div>
      {note && <PaneNote note={note} onReadAgain={onReadAgain} className="pb-1 pl-7" />}
    </li>
  );
}
