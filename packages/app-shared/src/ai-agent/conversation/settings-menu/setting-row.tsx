/*
 * Draws one row of the settings panel in one of two forms. The row with the key `task-mode` is a
 * label around a toggle and changes its setting in place, while any other row opens a submenu that
 * holds `children`. Both forms carry the same test attributes, so a row can be found by its key in
 * either.
 */
import type { SendBoxSettingsRow } from '@velmora/core/ai-agent/send-box/send-box-settings';
import { cn } from '@velmora/core/look/cn';
import type { TaskModeToggle } from '@velmora/hooks/ai-agent/chat/send-box/use-task-mode-toggle';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { SubmenuRow } from '@velmora/ui/menu/submenu-row';
import type { SubmenuRows } from '@velmora/ui/menu/use-submenu-list';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import type { ReactNode } from 'react';

const ROW_CLASS = 'min-h-8 rounded-md px-2 py-1 -outline-offset-2';
/**
 * The `data-[state=open]` part keeps a row highlighted while its submenu is open, even if the
 * pointer has left it.
 */
const PRESSABLE_CLASS = 'cursor-pointer hover:bg-surface-hover data-[state=open]:bg-surface-hover';

export interface SettingRowProps {
  row: SendBoxSettingsRow;
  taskMode: TaskModeToggle;
  submenu: ReturnType<SubmenuRows['rowOf']>;
  /** The choices that the row opens. */
  children: ReactNode;
}

export function SettingRow({ row, taskMode, submenu, children }: SettingRowProps) {
  const marks = { 'data-test': 'send-box-setting', 'data-test-key': row.key };

  // A locked row shows its toggle off and disabled, even if `taskMode.value` is `task`. On a row
  // that is not locked, `task` shows as on, and switching it off reports `auto`.
  if (row.key === 'task-mode') {
    return (
      <label
        {...marks}
        className={cn(
          ROW_CLASS,
          'flex items-center gap-2',
          row.locked ? 'cursor-not-allowed text-muted' : PRESSABLE_CLASS,
        )}
      >
        <RowName row={row} refusal={taskMode.refusal} />
        <Toggle
          aria-label={row.label}
          data-test="task-mode-toggle"
          pressed={taskMode.value === 'task' && !row.locked}
          disabled={row.locked}
          onPressedChange={(isOn) => taskMode.onChange(isOn ? 'task' : 'auto')}
        />
      </label>
    );
  }

  // The spoken name joins label and value, so a screen reader tells the current choice without
  // opening the submenu.
  return (
    <SubmenuRow
      {...submenu}
      wide
      label={row.label}
      value={row.value}
      className={cn(ROW_CLASS, PRESSABLE_CLASS)}
      rowAttributes={{ ...marks, 'aria-label': `${row.label}：${row.value}` }}
    >
      <TooltipBox>
        <div data-test="send-box-setting-choices" data-test-key={row.key}>
          {children}
        </div>
      </TooltipBox>
    </SubmenuRow>
  );
}

/**
 * The refusal is shown only on a locked row. A lock without a refusal shows the label alone, and
 * the toggle is disabled all the same.
 */
function RowName({ row, refusal }: { row: SendBoxSettingsRow; refusal: string | null }) {
  return (
    <span className="min-w-0 grow">
      {row.label}
      {row.locked && refusal && <span className="block text-xs">{refusal}</span>}
    </span>
  );
}
