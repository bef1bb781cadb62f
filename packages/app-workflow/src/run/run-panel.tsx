/*
 * Puts the run list, the displayed run and the input and output of one node side by side in the
 * panel below the canvas. The displayed run lives in the shared run state, while the chosen row,
 * the views and the mark for a run being opened are kept here. Choosing a run in the list changes
 * the run state; its new id shows the result column and drops the chosen row. Choosing a row then
 * shows both data columns and lets `useRunNodeData` read the items for them.
 */
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { outputLabelsOf } from '@velmora/core/workflow/canvas/inputs-and-outputs';
import type { PaneView } from '@velmora/core/workflow/node-data/pane-views';
import { showsAssignmentProgress } from '@velmora/core/workflow/run/run-assignment';
import { RUN_COLUMN_TITLES } from '@velmora/core/workflow/run/run-columns';
import type { RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import type { RowsByNode } from '@velmora/core/workflow/run/run-rows';
import { isNodeGoing } from '@velmora/core/workflow/run/run-status';
import { NODE_NOT_ENDED } from '@velmora/core/workflow/run/run-words';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useOnChange } from '@velmora/hooks/shared/use-on-change';
import { useNodeTypeLookup } from '@velmora/hooks/workflow/graph/use-graph';
import { useReadAgain } from '@velmora/hooks/workflow/node-data/use-read-again';
import type { RunStateStore } from '@velmora/hooks/workflow/run/run-state';
import { useRunNodeData } from '@velmora/hooks/workflow/run/use-run-node-data';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useCallback, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowRun } from '../contexts/run-context';
import { DataPane } from '../panel/data/data-pane';
import { AssignmentProgress } from './assignment-progress';
import { RunColumnBar } from './run-column-bar';
import { RunColumnGrid } from './run-column-grid';
import { RunList } from './run-list';
import { RunPanelFrame } from './run-panel-frame';
import { RunResultColumn } from './run-result-column';
import { useRunColumns } from './use-run-columns';

export interface RunPanelProps {
  /**
   * While this is false, the panel draws nothing but stays mounted, so its hooks go on and its
   * state is kept.
   */
  isOpen: boolean;
  onClose: () => void;
}

/** The runs of the open workflow, below its canvas. The choices in the panel are kept while it is closed. */
export function RunPanel({ isOpen, onClose }: RunPanelProps) {
  const editor = useEditorStore();
  const { runState, runList, flows, oldGraph } = useWorkflowRun();
  // The empty text means that no workflow is loaded. It equals the first value of `openingIn`, so
  // the result column says that it is loading during that time.
  const workflowId = useStore(editor, ({ workflow }) => workflow?.id ?? '');
  const canRun = useStore(editor, ({ workflow }) => workflow?.may_edit === true);
  const openRunId = useStore(oldGraph, ({ viewing }) => (viewing?.kind === 'run' ? viewing.id : null));
  const runId = useRunState(runState, ({ run }) => run?.id ?? null);

  /** The workflow whose past run is being read. */
  const [openingIn, setOpeningIn] = useState('');
  // One gate for the life of the panel, made on the first render only.
  const [openings] = useState(createLatestGate);
  const openRun = async (run: WorkflowRun) => {
    // If run A is opened and then run B, A may finish last or first. Either way `isNewest()` is
    // false for A, so only B takes away the loading text.
    const isNewest = openings.begin();
    // The id is kept instead of a plain true, so that the loading text does not follow the person
    // to another workflow.
    setOpeningIn(workflowId);
    await flows.openOldRun(run);
    if (isNewest()) setOpeningIn('');
  };

  const columns = useRunColumns();
  const { setShown } = columns;
  // A new run would be easy to miss with its column hidden. An empty id means that no run is
  // displayed, and then the columns stay as they are.
  useOnChange(runId ?? '', (id) => id !== '' && setShown('result', true));

  const [row, openRow] = useOpenRow(runState, runId);
  // `openRow` notes the run it was made for. An outdated one would save the row under the previous
  // run, and `useOpenRow` would treat it as not chosen, so the newest function has to be called.
  const latestOpen = useLatest((opened: RunNodeRow) => {
    openRow(opened.id);
    setShown('input', true);
    setShown('output', true);
  });
  // This function never changes, because a new one would render all rows of the run again, and there may be thousands.
  const onOpenRow = useCallback((opened: RunNodeRow) => latestOpen.read()(opened), [latestOpen]);

  const { input, output, loading, error, truncated } = useRunNodeData(runState, runId, row);
  const readAgain = useReadAgain();
  // The views are kept here and not in the panes, because the panes get a new key with each row
  // and would forget them.
  const [inputView, setInputView] = useState<PaneView>('table');
  const [outputView, setOutputView] = useState<PaneView>('table');
  const nodeType = useNodeTypeLookup(editor)(row?.node_type ?? '');
  // The node as it was when it ran.
  const node = useRunState(runState, ({ run }) =>
    run?.graph?.nodes.find(({ name }) => name === row?.node_name),
  );
  // Without a chosen row or a saved graph there is no node, and the labels are then worked out
  // from an empty one.
  const outputNames = useMemo(() => outputLabelsOf(nodeType, node ?? {}), [nodeType, node]);
  // With items on one output and two output names, the count is 2 and the second list is empty.
  // Without a row there is one empty list, whatever was read before.
  const outputItemLists = useMemo(() => {
    // Named outputs without items are shown too, so that their names tell where the items went.
    const count = row ? Math.max(output.itemLists.length, outputNames.length) : 1;
    return Array.from({ length: count }, (_, at) => output.itemLists[at] ?? []);
  }, [output, row, outputNames]);

  // This must stay below all hooks, because React needs the same hooks in each render, open or
  // closed.
  if (!isOpen) return null;
  const shared = {
    loading,
    truncated,
    onReadAgain: readAgain,
    note: row ? error : '先選一個節點，才看得到它的資料。',
  };
  // The chosen output and the search belong to one pass of a node.
  const paneKey = row?.id ?? '';
  // `note` of the output pane comes after `shared` to replace its note. A missing choice or an
  // error goes first; only without them does a node that is still going say that it has not ended.
  return (
    <RunPanelFrame>
      <RunColumnBar columns={columns} onClose={onClose} />
      <div className="flex min-h-0 flex-1 overflow-auto max-md:flex-col">
        <RunColumnGrid
          order={columns.order}
          columns={{
            history: (
              <RunList
                workflowId={workflowId}
                store={runList}
                openRunId={openRunId}
                onOpenRun={(run) => void openRun(run)}
              />
            ),
            result: (
              <RunResultColumn
                canRun={canRun}
                isOpening={openingIn === workflowId}
                openRow={row}
                onOpenRow={onOpenRow}
                itemsError={error}
              />
            ),
            input: (
              <DataPane
                {...shared}
                key={paneKey}
                title={RUN_COLUMN_TITLES.input}
                itemLists={input.itemLists}
                files={input.files}
                view={inputView}
                onViewChange={setInputView}
              />
            ),
            output: (
              <DataPane
                {...shared}
                key={paneKey}
                title={RUN_COLUMN_TITLES.output}
                note={shared.note || (row && isNodeGoing(row) ? NODE_NOT_ENDED : '')}
                itemLists={outputItemLists}
                files={output.files}
                outputNames={outputNames}
                view={outputView}
                onViewChange={setOutputView}
              />
            ),
          }}
        />
        {runId !== null && row && showsAssignmentProgress(row) && (
          <AssignmentProgress runId={runId} row={row} />
        )}
      </div>
    </RunPanelFrame>
  );
}

/** Returns the current state of the row whose items the run panel shows. A new run starts without one. */
function useOpenRow(
  store: RunStateStore,
  runId: string | null,
): [row: RunNodeRow | null, open: (rowId: string) => void] {
  // The run id is saved with the row id, so that a choice can be recognised as belonging to an
  // earlier run.
  const [open, setOpen] = useState<{ runId: string | null; rowId: string | null }>({ runId, rowId: null });
  // Setting state while rendering makes React render again at once, before anything is drawn. The
  // condition is false the second time, which ends the loop.
  if (open.runId !== runId) setOpen({ runId, rowId: null });
  const row = useRunState(store, ({ rowsByNode }) => rowIn(rowsByNode, open.rowId));
  // In the render before that reset, the old row is held back here.
  return [open.runId === runId ? row : null, (rowId) => setOpen({ runId, rowId })];
}

/**
 * Only the id is saved, and the row is looked up in the current rows, so its status stays up to
 * date. A node can have several rows, one for each turn, and so all lists are searched.
 */
function rowIn(rowsByNode: RowsByNode, rowId: string | null): RunNodeRow | null {
  if (rowId === null) return null;
  for (const turns of rowsByNode.values()) {
    const row = turns.find(({ id }) => id === rowId);
    if (row) return row;
  }
  // A row that is not among the loaded ones counts as no choice.
  return null;
}
