import { cn } from '@velmora/core/look/cn';
import type { SchemaRow } from '@velmora/core/workflow/node-data/schema-rows';
import { Icon } from '@velmora/ui/button/icon';
import { memo } from 'react';
import { useFieldDrag } from '../field-drag-context';

export interface DataSchemaRowProps {
  row: SchemaRow;
  collapsed: boolean;
  draggable: boolean;
  onToggle: (id: string) => void;
}

/** One field with its type, its key and its value in the chosen item. It must be inside a `TooltipBox`. */
export const DataSchemaRow = memo(function DataSchemaRow({
  row: { id, level, key, label, icon, value, canOpen, expression, tip },
  collapsed,
  draggable,
  onToggle,
}: DataSchemaRowProps) {
  const drag = useFieldDrag();
  return (
    <li className="flex min-h-8 items-start" style={{ paddingLeft: `${level}rem` }}>
      {canOpen ? (
        <button
          type="button"
          aria-label={`${collapsed ? '展開' : '收合'} ${key}`}
          aria-expanded={!collapsed}
          onClick={() => onToggle(id)}
          className="flex h-8 w-5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-muted hover:text-ink"
        >
          <Icon name={collapsed ? 'chevronRight' : 'chevronDown'} />
        </button>
      ) : (
        <span className="w-5 shrink-0" />
      )}
      <span
        data-tip={draggable ? tip : undefined}
        onPointerDown={
          draggable
            ? (event) => drag.getState().start(event.nativeEvent, { text: expression, label })
            : undefined
        }
        className={cn(
          'flex min-h-8 min-w-0 flex-1 items-start gap-2 rounded-md px-1.5 py-1.5',
          draggable && 'group/field cursor-grab select-none hover:bg-primary-wash hover:text-primary-ink',
        )}
      >
        <span className="flex size-5 shrink-0 items-center justify-center rounded-sm bg-surface-press text-xs text-muted">
          <Icon name={icon} />
        </span>
        {/* The values after short keys are aligned, whatever their level. */}
        <span className="max-w-3/5 shrink-0 truncate" style={{ minWidth: `${Math.max(6 - level, 1)}rem` }}>
          {key}
        </span>
        <span className="min-w-0 break-words text-muted group-hover/field:text-primary-ink">{value}</span>
      </span>
    </li>
  );
});
