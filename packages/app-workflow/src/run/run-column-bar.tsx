/*
 * Draws a toggle for each column and a button that closes the panel. It keeps no state: `order`
 * tells which columns are shown, `canPress` which toggles work, and `press` passes the wish on.
 * The toggles follow `RUN_COLUMNS` and not `order`, so they keep their places when a column is
 * hidden.
 */
import { cn } from '@velmora/core/look/cn';
import { RUN_COLUMN_TITLES, RUN_COLUMNS } from '@velmora/core/workflow/run/run-columns';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import type { RunColumnSwitches } from './use-run-columns';

export interface RunColumnBarProps {
  columns: RunColumnSwitches;
  onClose: () => void;
}

/** The top line of the run panel, with a button for each column. */
export const RunColumnBar = ({ columns: { order, canPress, press }, onClose }: RunColumnBarProps) => (
  <div className="flex h-9 shrink-0 items-center gap-2 border-b border-line px-1.5">
    <div className="flex min-w-0 flex-1 items-center gap-1 overflow-x-auto">
      {RUN_COLUMNS.map((column) => {
        const isShown = order.includes(column);
        // The tooltip and `disabled` use the same answer of `canPress`, so the reason is given
        // just when the button is locked.
        return (
          <DisabledTooltip key={column} content={canPress(column) ? null : '至少要留一個'}>
            <button
              type="button"
              aria-pressed={isShown}
              disabled={!canPress(column)}
              onClick={() => press(column)}
              className={cn(
                'h-6 cursor-pointer rounded-md px-2 text-xs whitespace-nowrap -outline-offset-2 transition-colors disabled:cursor-not-allowed',
                isShown
                  ? 'bg-primary-wash text-primary-ink'
                  : 'text-muted hover:bg-surface-hover hover:text-ink',
              )}
            >
              {RUN_COLUMN_TITLES[column]}
            </button>
          </DisabledTooltip>
        );
      })}
    </div>
    <IconButton label="收起面板" onClick={onClose}>
      <Icon name="chevronDown" />
    </IconButton>
  </div>
);
