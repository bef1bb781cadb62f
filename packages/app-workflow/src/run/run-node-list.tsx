/*
 * Draws a section for each node of a run, with a button for each pass. `groupRows` makes the
 * groups, `NodeTurns` draws one of them and `TurnButton` one pass. A press goes up through
 * `onOpenRow` and comes back as `openRow`, which marks the pass and shows its error. For `memo` to
 * spare a node, its props must keep their identity, so callers should pass the same `onOpenRow`
 * and `clock` each time.
 */
import { RowsInView } from '@velmora/app-shared/layout/rows-in-view';
import { cn } from '@velmora/core/look/cn';
import { drawnJson } from '@velmora/core/json/readable-json';
import { noneWords, loadedRead } from '@velmora/core/async/read';
import type { RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import {
  groupRows,
  type RowsByNode,
  type RunNodeGroup,
  type RunTurn,
} from '@velmora/core/workflow/run/run-rows';
import { RUN_NODE_STATUS_LABELS } from '@velmora/core/workflow/run/run-status';
import type { SecondClock } from '@velmora/hooks/shared/second-clock';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { memo, useMemo } from 'react';
import { flushSync } from 'react-dom';
import { itemCountText } from '../panel/data/data-pane-words';
import { LongText } from './long-text';
import { ResumeAddressLine } from './resume-address-line';
import { RunStatusDot } from './run-status-dot';
import { WorkedTime } from './worked-time';

export interface RunNodeListProps {
  rowsByNode: RowsByNode;
  /** The data from the trigger. It is shown if a run ended before its first node. */
  startData: unknown;
  /** Whether the run has ended. */
  isOver: boolean;
  resumeAddress: WorkflowRun['resume_address'];
  /** The pass whose items the panel shows. */
  openRow: RunNodeRow | null;
  onOpenRow: (row: RunNodeRow) => void;
  clock: SecondClock;
}

/** The nodes of a run with their passes. */
export function RunNodeList(props: RunNodeListProps) {
  const { rowsByNode, startData, isOver, resumeAddress, openRow, onOpenRow, clock } = props;
  // Grouped again only when `rowsByNode` is another object, so a change has to replace it; rows
  // changed in place would not show up.
  const groups = useMemo(() => groupRows(rowsByNode), [rowsByNode]);
  // Only the last waiting group gets the address. With A waiting, B successful and C waiting, it
  // is shown at C. Without an address or a waiting group, no group matches.
  const waiting = resumeAddress && groups.findLast(({ status }) => status === 'waiting');
  // A node is told the id of the open pass only if that pass is its own, and null otherwise. Going
  // from a pass of A to one of B therefore changes this prop for A and B alone, and `memo` can
  // skip the rest.
  return (
    <TooltipBox>
      <div className="px-3 py-1.5">
        {groups.length === 0 && <NothingRan startData={startData} isOver={isOver} />}
        {groups.map((group) => (
          <NodeTurns
            key={group.nodeName}
            group={group}
            openRowId={openRow?.node_name === group.nodeName ? openRow.id : null}
            onOpenRow={onOpenRow}
            resumeAddress={group === waiting ? resumeAddress : null}
            clock={clock}
          />
        ))}
      </div>
    </TooltipBox>
  );
}

function NothingRan({ startData, isOver }: Pick<RunNodeListProps, 'startData' | 'isOver'>) {
  // While the run goes on, a node may still start, so the data is held back until the end. Only
  // null and undefined count as no data; an empty object or 0 is shown.
  if (!isOver || startData === undefined || startData === null)
    return <ReadLine read={loadedRead([])} none={noneWords('還沒有節點跑過。')} centered className="py-4" />;
  return (
    <>
      <StatusText size="xs" className="py-1.5">
        這次執行在開始之前就結束了，沒有節點跑過。它收到的資料：
      </StatusText>
      <pre className="font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap">{drawnJson(startData)}</pre>
    </>
  );
}

interface NodeTurnsProps extends Pick<RunNodeListProps, 'resumeAddress' | 'onOpenRow' | 'clock'> {
  group: RunNodeGroup;
  /**
   * Null if the open pass belongs to another node, or if none is open.
   */
  openRowId: string | null;
}

/**
 * One node with its passes. `memo` keeps the others from being rendered again: an event changes only one node, and a run
 * may have thousands of passes.
 */
const NodeTurns = memo(function NodeTurns(props: NodeTurnsProps) {
  const { group, openRowId, onOpenRow, resumeAddress, clock } = props;
  const { nodeName, status, isCarriedOver, itemCount, manyTurns, turns } = group;
  // The address goes under the last pass only, as earlier passes of the node are not the ones to
  // continue. The comparison below is by identity, which works because `newest` is taken from the
  // same `turns` that are drawn.
  const newest = turns.at(-1);
  return (
    <section aria-label={nodeName}>
      <h3 className="flex h-7 items-center gap-2 text-sm">
        <RunStatusDot status={status} label={RUN_NODE_STATUS_LABELS[status]} />
        <span className="min-w-0 truncate">{nodeName}</span>
        {isCarriedOver && <Pill data-tip="上一次執行就成功了，這次直接沿用">沿用</Pill>}
        {itemCount > 0 && (
          <span className="ml-auto shrink-0 text-xs text-muted">{itemCountText(itemCount)}</span>
        )}
      </h3>
      <RowsInView rows={turns}>
        {(turn) => {
          const isOpen = turn.row.id === openRowId;
          return (
            <li key={turn.row.id} className="min-h-8">
              <TurnButton
                turn={turn}
                hasLabel={manyTurns}
                isOpen={isOpen}
                onOpenRow={onOpenRow}
                clock={clock}
              />
              {isOpen && turn.row.error && (
                <LongText tone="error" className="mb-1.5 ml-4">
                  {turn.row.error}
                </LongText>
              )}
              {resumeAddress && turn === newest && <ResumeAddressLine address={resumeAddress} />}
            </li>
          );
        }}
      </RowsInView>
    </section>
  );
});

interface TurnButtonProps extends Pick<RunNodeListProps, 'onOpenRow' | 'clock'> {
  turn: RunTurn;
  /** Whether the node has several passes, so that they need labels. */
  hasLabel: boolean;
  isOpen: boolean;
}

/**
 * The status is put into words once. With several passes, the label is the visible text and the
 * dot carries the status words; with a single pass, the status words are the text and the dot gets
 * no label.
 */
function TurnButton({ turn: { row, label }, hasLabel, isOpen, onOpenRow, clock }: TurnButtonProps) {
  // `try_count` includes the first try, so 3 is shown as 2 retries, and 1 shows nothing.
  const { node_name: nodeName, status, try_count: tries, error } = row;
  const statusWords = RUN_NODE_STATUS_LABELS[status];
  return (
    <button
      type="button"
      aria-pressed={isOpen}
      onClick={({ currentTarget: { parentElement } }) => {
        // React would otherwise put off the update until the handler is over, and the row would be
        // scrolled while the error is still missing from it. `parentElement` is the `li`, which
        // holds both the button and the error.
        flushSync(() => onOpenRow(row));
        // The error of this row is now shown under the button, and must be visible too.
        parentElement?.scrollIntoView({ block: 'nearest' });
      }}
      className={cn(
        'mb-1 ml-2 flex h-7 w-[calc(100%-0.5rem)] cursor-pointer items-center gap-2 rounded-md px-2 text-left text-xs -outline-offset-2 transition-colors',
        isOpen ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
      )}
    >
      <span className="sr-only">{`打開 ${nodeName}${hasLabel ? ` ${label}` : ''} 的資料`}</span>
      <RunStatusDot small status={status} label={hasLabel ? statusWords : undefined} />
      <span className="truncate">{hasLabel ? label : statusWords}</span>
      {tries > 1 && (
        <span data-tip={`失敗後又試了 ${tries - 1} 次`} className="shrink-0 text-warning-ink">
          重試 {tries - 1}
        </span>
      )}
      <span className="ml-auto flex shrink-0 items-center gap-1.5 text-muted">
        <WorkedTime of={row} clock={clock} />
        {error !== null && <Icon name="error" className="text-danger-ink" />}
      </span>
    </button>
  );
}
