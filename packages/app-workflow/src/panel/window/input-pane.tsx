/*
 * Shows the items that reach the open node, from one source node at a time, as data or as a schema
 * of what the node can refer to. The parent owns the picked node and turn, while the folded groups
 * and the picks inside the schema live in a store made here. `shownInputPane` condenses the
 * choice, pins and turns into props for the data pane, and the reads of the ancestors feed the
 * groups of the schema view.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { ancestorGroups, variablesGroup } from '@velmora/core/workflow/node-data/ancestor-groups';
import { ITEM_ROOT } from '@velmora/core/workflow/node-data/data-path';
import type { InputChoice } from '@velmora/core/workflow/node-data/input-choices';
import { shownInputPane } from '@velmora/core/workflow/node-data/pane-items';
import type { PaneTurns } from '@velmora/core/workflow/node-data/pane-turns';
import { DATA_PANE_TITLES, shownPaneView } from '@velmora/core/workflow/node-data/pane-views';
import { hasPin, isPinCut, pinnedOutputs } from '@velmora/core/workflow/pinned-data/pinned-data';
import { hasFiles } from '@velmora/core/workflow/run/run-files';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useNow } from '@velmora/hooks/shared/use-now';
import { createAncestorSchemas, useAncestorReads } from '@velmora/hooks/workflow/node-data/ancestor-schemas';
import { useReadAgain } from '@velmora/hooks/workflow/node-data/use-read-again';
import { usePaneView } from '@velmora/hooks/workflow/node-data/use-pane-view';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { DataPane } from '../data/data-pane';
import { InputSchemaView } from '../data/input-schema-view';
import { TurnPicker } from './turn-picker';
import { useNamesOnSite } from './use-names-on-site';

export interface InputPaneProps {
  workflow: WorkflowRecord;
  graph: WorkflowGraph;
  /** The nodes whose items reach the open one. */
  choices: readonly InputChoice[];
  /** The node whose items are shown. */
  choice: InputChoice | undefined;
  /** The names of that node's outputs. */
  outputNames: readonly string[];
  onPickNode: (nodeName: string) => void;
  turns: PaneTurns;
  onPickTurn: (turn: string) => void;
}

const MINUTE_MS = 60_000;

/** The 「輸入資料」 pane of the open node. Use the node's id as its key. */
export function InputPane(props: InputPaneProps) {
  const { workflow, graph, choices, choice, outputNames, onPickNode, turns, onPickTurn } = props;
  const [view, setView] = usePaneView('input');
  // Whole minutes since the epoch, so the clock rebuilds the groups at most once a minute: 125,000
  // ms gives 2, which the variables group turns back into 120,000 ms.
  const minute = useNow((now) => Math.floor(now.getTime() / MINUTE_MS));

  const pinned = useMemo(() => (choice ? pinnedOutputs(graph, choice.value) : null), [graph, choice]);
  const shown = useMemo(() => {
    const pinIsCut = choice !== undefined && isPinCut(graph, choice.value);
    return shownInputPane({ choice, pinned, pinIsCut, turns, outputNames });
  }, [choice, pinned, graph, turns, outputNames]);

  const readAgain = useReadAgain();
  // The store is made once per mount from the first choices. The key by node id gives another node
  // a fresh store.
  const [schemas] = useState(() => createAncestorSchemas(choices));
  // Each output is judged by its own files, and one output that shows the schema is enough to set
  // `showing` for the ancestor reads.
  const showsSchema = shown.files.some((files) => shownPaneView(view, hasFiles([files])) === 'schema');
  const reads = useAncestorReads(schemas, {
    workflowId: workflow.id,
    choices,
    showing: showsSchema,
    isPinned: (name) => hasPin(graph, name),
    nameOnSite: useNamesOnSite().nameOf,
  });
  const { collapsed, picked, toggle, pick } = useStore(schemas);
  // The ancestors come first and the variables last. The previous node in the variables is the
  // first choice, not the one picked in the pane, and its name is empty if there are no choices.
  const groups = useMemo(
    () => [
      ...ancestorGroups({ graph, choices, reads, picked }),
      variablesGroup({
        at: new Date(minute * MINUTE_MS),
        timeZone: workflow.settings.timezone,
        workflowId: workflow.id,
        workflowName: workflow.name,
        prevNodeName: choices[0]?.value ?? '',
        variables: workflow.variables,
      }),
    ],
    [graph, choices, reads, picked, minute, workflow],
  );

  // Without a choice there is no node picker and the root falls back to `ITEM_ROOT`. The turn
  // picker appears only if there are turns to choose from.
  return (
    <DataPane
      {...shown}
      onReadAgain={readAgain}
      title={DATA_PANE_TITLES.input}
      draggable
      root={choice?.root ?? ITEM_ROOT}
      view={view}
      onViewChange={setView}
      renderSchema={(search) => (
        <InputSchemaView
          groups={groups}
          collapsed={collapsed}
          search={search}
          draggable
          onToggle={toggle}
          onPick={pick}
          onReadAgain={readAgain}
        />
      )}
      picker={
        choice && (
          <SelectGroup
            aria-label="選擇要看哪一個節點的資料"
            value={choice.value}
            options={choices}
            onChange={(name) => onPickNode(String(name))}
          />
        )
      }
      turns={turns.choices.length > 0 && <TurnPicker turns={turns} onPick={onPickTurn} />}
    />
  );
}
