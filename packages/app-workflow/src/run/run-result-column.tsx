/*
 * Shows the displayed run as a summary above the list of its nodes, or a short text if there is
 * none. The run and its rows come from the shared run state, and stopping and retrying go back
 * through `flows`, whose results arrive by that same state. The open row belongs to the parent,
 * which also needs it for the data columns.
 */
import type { RunNodeRow } from '@velmora/core/workflow/run/run-record';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import { RUN_LOST } from '@velmora/core/workflow/run/run-words';
import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { StatusText } from '@velmora/ui/form/status-text';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowRun } from '../contexts/run-context';
import { RunNodeList } from './run-node-list';
import { RunSummary } from './run-summary';
import { WorkedTime } from './worked-time';

export interface RunResultColumnProps {
  canRun: boolean;
  /** True while a past run is being read. */
  isOpening: boolean;
  /**
   * Null if no row is chosen in the displayed run.
   */
  openRow: RunNodeRow | null;
  onOpenRow: (row: RunNodeRow) => void;
  /** The reason why the items of the open row are missing, or an empty text. */
  itemsError: string;
}

/** The 「執行結果」 column with the displayed run. */
export function RunResultColumn({ canRun, isOpening, openRow, onOpenRow, itemsError }: RunResultColumnProps) {
  const { runState, flows } = useWorkflowRun();
  const run = useRunState(runState, (state) => state.run);
  const rowsByNode = useRunState(runState, (state) => state.rowsByNode);
  const stopAsked = useRunState(runState, (state) => state.stopAsked);
  const heldRetry = useRunState(runState, (state) => state.heldRetry);
  const lost = useRunState(runState, (state) => state.lost);
  // The editor store is read without subscribing to it. Only a change of `isDirty` in the graph
  // matters here.
  const hasUnsavedGraph = useGraph(useEditorStore().getState().graph, (state) => state.isDirty);
  // The clock is needed only while the run is going. The summary and the list share it, so their
  // times move together.
  const clock = useSecondClock(run !== null && isRunGoing(run));

  // The texts below appear only without a run. While another run is being opened, one that is
  // still displayed stays visible.
  if (!run) {
    return (
      <StatusText role="status" className="m-auto p-4 text-center text-balance">
        {noRunWords(isOpening, lost)}
      </StatusText>
    );
  }
  return (
    // `relative` keeps the texts for screen readers inside of this element. Otherwise they would make the whole panel
    // scroll.
    <div className="relative min-h-0 flex-1 overflow-y-auto">
      <RunSummary
        run={run}
        stopAsked={stopAsked}
        canRun={canRun}
        heldRetry={heldRetry}
        hasUnsavedGraph={hasUnsavedGraph}
        time={<WorkedTime of={run} clock={clock} />}
        onStop={() => void flows.stopRun()}
        onRetry={() => void flows.retryRun()}
      />
      <RunNodeList
        rowsByNode={rowsByNode}
        startData={run.start_data}
        isOver={!isRunGoing(run)}
        resumeAddress={run.resume_address}
        openRow={openRow}
        onOpenRow={onOpenRow}
        clock={clock}
      />
      {itemsError !== '' && (
        <StatusText size="xs" role="status" className="border-t border-line px-3 py-2">
          {itemsError}
        </StatusText>
      )}
    </div>
  );
}

function noRunWords(isOpening: boolean, lost: boolean): string {
  // Opening goes before a lost run: once the person has chosen another run, the loss no longer
  // matters.
  if (isOpening) return '載入中…';
  return lost ? RUN_LOST : '按上面的「執行」開始，或到「執行紀錄」看以前跑過的。';
}
