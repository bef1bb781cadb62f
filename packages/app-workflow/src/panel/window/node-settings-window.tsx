/*
 * Puts together the window of one node from three panes: input, form and output. It works out
 * which nodes feed the open one, which of them is picked and which turns of the two can be shown,
 * then passes the results down. The input and output panes get their turns from one shared hook,
 * which lets them be linked. The stores behind the pick, the turns and the run come in through
 * `parts`, so they do not depend on this component staying mounted.
 */
import { nodeIcon } from '@velmora/core/workflow/canvas/node-icon';
import { inputNamesOf, outputLabelsOf } from '@velmora/core/workflow/canvas/inputs-and-outputs';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { inputChoices, pickedInput } from '@velmora/core/workflow/node-data/input-choices';
import { hasPin } from '@velmora/core/workflow/pinned-data/pinned-data';
import { hasFiles } from '@velmora/core/workflow/run/run-files';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useGraph, useNodeTypeLookup } from '@velmora/hooks/workflow/graph/use-graph';
import { useLinkedTurns } from '@velmora/hooks/workflow/node-data/linked-turns';
import { pickFor } from '@velmora/hooks/workflow/node-data/node-pick';
import { useNodeRun } from '@velmora/hooks/workflow/run/use-node-run';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useEditorStore } from '../../contexts/editor-context';
import { DragPill } from '../drag-pill';
import { InputPane } from './input-pane';
import { NodeMiddlePane } from './node-middle-pane';
import { OutputPane } from './output-pane';
import { PaneRow } from './pane-row';
import { RunPinnedNodeDialog } from './run-pinned-node-dialog';
import { useNamesOnSite } from './use-names-on-site';
import type { NodeWindowParts } from './use-node-window';

/** The size is the same for every node, so that nothing jumps when another tab or node has less content. */
const CARD_CLASS = 'max-w-none min-h-[calc(100vh-var(--spacing-title-bar)-2rem)]';

/**
 * Shared empty arrays keep their identity between renders, so a node without a source does not
 * look changed to the code that receives them.
 */
const NO_NAMES: readonly string[] = [];
const NO_OUTPUTS: readonly number[] = [];

export interface NodeSettingsWindowProps {
  parts: NodeWindowParts;
  workflow: WorkflowRecord;
  node: GraphNode;
}

/** The window of a node: its input, its form and its output. */
export function NodeSettingsWindow({ parts, workflow, node }: NodeSettingsWindowProps) {
  const { settings, inputPick, turns: linkedTurns, saveAndRun } = parts;
  const editor = useEditorStore();
  const graph = useGraph(editor.getState().graph, (state) => state.graph);
  const typeOf = useNodeTypeLookup(editor);
  const type = typeOf(node.type);
  const isTrigger = type?.group === 'trigger';

  // The names follow the values being edited. `useShallow` returns the former array while its
  // entries are equal, so typing in an unrelated field does not rebuild the choices.
  const inputNames = useStore(
    settings,
    useShallow(({ values }) => inputNamesOf(type, values)),
  );
  // Choices refer to nodes by name, so the lookup does too. If two nodes had the same name, the
  // later one would win.
  const nodes = useMemo(() => new Map(graph.nodes.map((each) => [each.name, each])), [graph]);
  const choices = useMemo(() => {
    const iconOf = (name: string) => nodeIcon(typeOf(nodes.get(name)?.type ?? '')?.icon ?? '');
    return inputChoices(graph, node.name, { inputNames, iconOf });
  }, [graph, nodes, node.name, inputNames, typeOf]);
  // The pick is looked up by the id of the open node, so each node has its own.
  const picked = useStore(inputPick, (state) => pickFor(state, node.id));
  const choice = pickedInput(choices, picked);
  // Undefined without a choice, and then the output names are empty as well.
  const source = choice && nodes.get(choice.value);
  const outputNames = useMemo(
    () => (source ? outputLabelsOf(typeOf(source.type), source) : NO_NAMES),
    [source, typeOf],
  );

  // False for a trigger, which has no input pane, and for a pinned source, whose items come from
  // the pin. In these cases, as without a choice, the hook below gets an empty name instead of
  // being skipped, because hooks must run in the same order in each render.
  const readsInput = choice && !isTrigger && !hasPin(graph, choice.value);
  const { nameOf } = useNamesOnSite();
  const turns = useLinkedTurns(
    linkedTurns,
    workflow.id,
    nameOf(node.name),
    readsInput ? nameOf(choice.value) : '',
    choice?.outputs ?? NO_OUTPUTS,
  );
  const run = useNodeRun(saveAndRun.nodeRun, { workflowId: workflow.id, nodeName: node.name });

  // Closing the window runs the same `parts.close()` as the save button, while the cancel button
  // takes another path. The input and output panes are keyed by node id and start anew for another
  // node; the middle pane keys only its field list. Whether the dialog mentions files depends on
  // the run of this node if there is one, and otherwise on the output turn being shown.
  return (
    <ModalShell
      title={node.name}
      handlesTypedText
      writesAtOnce={false}
      onClose={() => void parts.close()}
      windowScroll
      widthClass={CARD_CLASS}
      bodyClass="flex flex-col overflow-clip rounded-b-lg p-0 [--window-head:52px]"
    >
      <PaneRow
        input={
          isTrigger ? null : (
            <InputPane
              key={node.id}
              workflow={workflow}
              graph={graph}
              choices={choices}
              choice={choice}
              outputNames={outputNames}
              onPickNode={(name) => inputPick.getState().pick(node.id, name)}
              turns={turns.input}
              onPickTurn={turns.pickInput}
            />
          )
        }
        middle={<NodeMiddlePane parts={parts} workflow={workflow} node={node} run={run} />}
        output={
          <OutputPane
            key={node.id}
            node={node}
            type={type}
            graph={graph}
            turns={turns.output}
            onPickTurn={turns.pickOutput}
            linked={turns.linked}
            onLink={turns.setLinked}
            run={run}
            pins={parts.pins}
            canEdit={workflow.may_edit}
          />
        }
      />
      <RunPinnedNodeDialog
        question={saveAndRun.question}
        leavesFiles={hasFiles(run.hasRun ? run.outputFiles : turns.output.files)}
      />
      <DragPill />
    </ModalShell>
  );
}
