import { cn } from '@velmora/core/look/cn';
import { readableJson } from '@velmora/core/json/readable-json';
import { dragTip, expressionFor, pillLabel, type DataPath } from '@velmora/core/workflow/node-data/data-path';
import { jsonLines, type JsonLine } from '@velmora/core/workflow/node-data/json-lines';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { memo, useMemo, type PointerEvent } from 'react';
import { useFieldDrag } from '../field-drag-context';
import { DataNotice } from './data-notice';
import { DATA_TRUNCATED } from './data-pane-words';
import type { DataViewProps } from './data-table-view';

const JSON_COPY = '複製全部資料';
const JSON_COPIED = '已複製';
const JSON_CUT = '資料太長，這裡只顯示前面一部分。用右上角的複製按鈕可以取得完整內容。';

const KIND_CLASS: Record<JsonLine['kind'], string> = {
  bracket: 'text-ink',
  text: 'text-success-ink',
  number: 'text-warning-ink',
  word: 'text-violet-700 dark:text-violet-300',
};

const HANDLE_CLASS = 'cursor-grab rounded-sm hover:bg-primary-wash';

/** In levels. Deeper lines are indented no further, because they would not fit into a narrow pane. */
const DEEPEST_INDENT = 16;
/**
 * In characters. The wrapped part of a long line is indented like its start, but no further than this, so that it fits
 * into a narrow pane.
 */
const MOST_WRAP_INDENT = 16;

export interface DataJsonViewProps extends DataViewProps {
  /** All items, including those that a search hides. The button copies these. */
  whole: readonly unknown[];
}

export function DataJsonView({ items, whole, truncated, draggable, root }: DataJsonViewProps) {
  const drag = useFieldDrag();
  const { copy, justCopied } = useCopy();
  const { lines, cut } = useMemo(() => jsonLines(items), [items]);
  const copyWords = justCopied() ? JSON_COPIED : JSON_COPY;

  const startDrag = ({ target, nativeEvent }: PointerEvent) => {
    const handle = (target as Element).closest<HTMLElement>('[data-path]');
    const line = lines[Number(handle?.closest<HTMLElement>('[data-line]')?.dataset.line)];
    const path = handle?.dataset.path === 'key' ? line?.keyPath : line?.valuePath;
    if (handle && path)
      drag.getState().start(nativeEvent, { text: expressionFor(path, root), label: pillLabel(path) });
  };
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <Tooltip content={copyWords}>
        <IconButton
          label={copyWords}
          className="absolute top-2 right-4 z-1 border border-line bg-surface-2"
          onClick={() => void copy(readableJson(whole))}
        >
          <Icon name={justCopied() ? 'check' : 'copy'} />
        </IconButton>
      </Tooltip>
      <TooltipBox>
        <div
          className="min-h-0 flex-1 overflow-auto px-4 py-3 font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap"
          onPointerDown={draggable ? startDrag : undefined}
        >
          {lines.map((line, at) => (
            // oxlint-disable-next-line react/no-array-index-key -- a line has no id
            <JsonLineText key={at} line={line} at={at} root={draggable ? root : null} />
          ))}
        </div>
      </TooltipBox>
      {cut && <DataNotice>{JSON_CUT}</DataNotice>}
      {/* Without this message, the copied text could be mistaken for all items. */}
      {truncated && <DataNotice>{DATA_TRUNCATED}</DataNotice>}
    </div>
  );
}

interface JsonLineTextProps {
  line: JsonLine;
  at: number;
  /** Null if nothing can be dragged. */
  root: string | null;
}

const JsonLineText = memo(function JsonLineText({ line, at, root }: JsonLineTextProps) {
  const { depth, key, keyPath, text, valuePath, kind, comma } = line;
  const spaces = 2 * Math.min(depth, DEEPEST_INDENT);
  const wrapIndent = Math.min(spaces, MOST_WRAP_INDENT);
  const handle = (name: string, path: DataPath | null) =>
    root !== null && path ? { 'data-path': name, 'data-tip': dragTip(path, root) } : {};
  const canDrag = (path: DataPath | null) => root !== null && path !== null;
  return (
    <div data-line={at} style={{ paddingLeft: `${wrapIndent}ch`, textIndent: `-${wrapIndent}ch` }}>
      {/* These are real spaces, so that copied text keeps its indentation. */}
      {' '.repeat(spaces)}
      {key && (
        <span {...handle('key', keyPath)} className={cn(canDrag(keyPath) && HANDLE_CLASS)}>
          {key}
        </span>
      )}
      {key && ' '}
      <span
        {...handle('value', valuePath)}
        className={cn(KIND_CLASS[kind], canDrag(valuePath) && HANDLE_CLASS)}
      >
        {text}
      </span>
      {comma && ','}
    </div>
  );
});
