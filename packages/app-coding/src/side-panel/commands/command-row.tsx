/*
 * Draws one row of the command list from a stored record, a live background command, or both. The
 * record makes the upper lines a button that opens it, and the live part adds the latest output
 * with a stop button. The row keeps no decision of its own: opening and stopping are handed to the
 * parent through callbacks.
 */
import { COMMAND_RECORD_WORDS, commandStateWords } from '@velmora/core/coding/command-record-words';
import type { CommandRecord } from '@velmora/core/coding/command-records';
import { type CommandRowData, commandRowState } from '@velmora/core/coding/command-rows';
import { ENVIRONMENT_VIEW_WORDS } from '@velmora/core/coding/environment-view-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { fullDateTime, relativeFromNow } from '@velmora/core/time/relative-time';
import { useNow } from '@velmora/hooks/shared/use-now';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Pill } from '@velmora/ui/status/pill';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useClock } from './use-clock';

export interface CommandRowProps {
  row: CommandRowData;
  /**
   * Null means that stopping is allowed. A string disables the button and is shown as the tooltip
   * that gives the reason.
   */
  stopBlockedBy: string | null;
  onOpen(record: CommandRecord): void;
  onStop(): void;
}

/**
 * Shared by the button and the plain div, so rows line up whether or not they can be opened.
 */
const LINES_CLASS = 'flex w-full min-w-0 flex-col gap-0.5 rounded-md px-1.5 py-1 text-left text-xs/5';

export function CommandRow({ row, stopBlockedBy, onOpen, onStop }: CommandRowProps) {
  // The two parts are tested separately: a live command without a record has nothing to open, and
  // a record without a live command has nothing to stop.
  const { record, live } = row;
  return (
    <li data-test="command-row">
      {record ? (
        <button
          type="button"
          data-test="command-record"
          className={`${LINES_CLASS} cursor-pointer -outline-offset-2 transition-colors hover:bg-surface-hover`}
          onClick={() => onOpen(record)}
        >
          <RowLines row={row} />
        </button>
      ) : (
        <div className={LINES_CLASS}>
          <RowLines row={row} />
        </div>
      )}
      {live && (
        <div className="flex items-start gap-1 px-1.5 pb-1">
          <pre
            data-test="background-last-lines"
            // The output can be focused, so that the keyboard can scroll it.
            tabIndex={0}
            className="min-h-7 min-w-0 grow overflow-x-auto rounded-md bg-surface px-2 py-1 font-mono text-xs/5"
          >
            {live.lastLines.join('\n')}
          </pre>
          <DisabledTooltip content={stopBlockedBy}>
            <IconButton
              tone="danger"
              label={ENVIRONMENT_VIEW_WORDS.stop}
              data-tip={stopBlockedBy === null ? ENVIRONMENT_VIEW_WORDS.stop : undefined}
              disabled={stopBlockedBy !== null}
              onClick={onStop}
            >
              <Icon name="power" />
            </IconButton>
          </DisabledTooltip>
        </div>
      )}
    </li>
  );
}

function RowLines({ row }: { row: CommandRowData }) {
  const { record, live } = row;
  // The record wins when both parts exist. The last fallback only keeps the destructuring valid
  // for a row with neither.
  const { command, folder } = record ?? live ?? { command: '', folder: '.' };
  const startedAt = record?.started_at ?? live?.startedAt ?? '';
  // The state comes from the whole row and not from record.state alone. A background record stored
  // as running, but without a live command, is shown as ended.
  const state = commandRowState(row);
  // Only rows of running commands ask for the ticking clock. The age below has its own hook, since
  // ended rows show it too.
  const nowMs = useClock(state === 'running');
  const age = useNow((now) => relativeFromNow(startedAt, now));

  return (
    <>
      <span className="flex w-full items-center gap-1.5">
        <span data-tip={command} className="truncate font-mono">
          {toVisibleText(command)}
        </span>
        {(!record || record.kind === 'background') && <Pill>{COMMAND_RECORD_WORDS.background}</Pill>}
      </span>
      <span className="flex w-full items-center gap-2 whitespace-nowrap text-muted">
        <span className="mr-1 truncate font-mono">{toVisibleText(folder)}</span>
        <span data-tip={fullDateTime(startedAt)}>{age}</span>
        <span data-test="command-state" className="ml-auto">
          {commandStateWords(state, record?.exit_code ?? null, startedAt, nowMs)}
        </span>
      </span>
    </>
  );
}
