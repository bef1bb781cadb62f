import { cn } from '@velmora/core/look/cn';
import { outputLabelsOf } from '@velmora/core/workflow/canvas/inputs-and-outputs';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { shownOutputPane } from '@velmora/core/workflow/node-data/pane-items';
import type { PaneTurns } from '@velmora/core/workflow/node-data/pane-turns';
import { DATA_PANE_TITLES } from '@velmora/core/workflow/node-data/pane-views';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { editedPin, isPinCut, pinnedOutputs } from '@velmora/core/workflow/pinned-data/pinned-data';
import type { PinnedData } from '@velmora/hooks/workflow/graph/pinned-data';
import { useReadAgain } from '@velmora/hooks/workflow/node-data/use-read-again';
import { usePaneView } from '@velmora/hooks/workflow/node-data/use-pane-view';
import type { NodeRunState, NodeRunView } from '@velmora/hooks/workflow/run/node-run';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useMemo } from 'react';
import { DataPane } from '../data/data-pane';
import { TurnPicker } from './turn-picker';

export interface OutputPaneProps {
  node: GraphNode;
  type: NodeType | undefined;
  graph: WorkflowGraph;
  turns: PaneTurns;
  onPickTurn: (turn: string) => void;
  /** Whether choosing a pass in one data pane also changes the other. */
  linked: boolean;
  onLink: (on: boolean) => void;
  /** The run that was started from this window. */
  run: NodeRunView & Pick<NodeRunState, 'pick'>;
  pins: PinnedData;
  canEdit: boolean;
}

/** The 「輸出資料」 pane of the open node. */
export function OutputPane(props: OutputPaneProps) {
  const { node, type, graph, turns: ran, onPickTurn, linked, onLink, run, pins, canEdit } = props;
  const nodeName = node.name;
  const readAgain = useReadAgain();
  const [view, setView] = usePaneView('output');
  const pinned = useMemo(() => pinnedOutputs(graph, nodeName), [graph, nodeName]);
  const pinIsCut = useMemo(() => isPinCut(graph, nodeName), [graph, nodeName]);
  const outputNames = useMemo(() => outputLabelsOf(type, node), [type, node]);
  const outputCount = outputNames.length;
  const { hasRun, waiting, outputItemLists, outputFiles, truncated, itemsRead, turns, picked } = run;
  const { canLinkTurns, choices, ...shown } = useMemo(() => {
    const own = { hasRun, waiting, outputItemLists, outputFiles, truncated, itemsRead, turns, picked };
    return shownOutputPane({ pinned, pinIsCut, ran, run: own, outputCount });
  }, [
    pinned,
    pinIsCut,
    ran,
    outputCount,
    hasRun,
    waiting,
    outputItemLists,
    outputFiles,
    truncated,
    itemsRead,
    turns,
    picked,
  ]);

  return (
    <DataPane
      {...shown}
      onReadAgain={itemsRead === 'failed' ? () => run.pick(run.picked) : readAgain}
      title={DATA_PANE_TITLES.output}
      outputNames={outputNames}
      pinned={pinned !== null}
      view={view}
      onViewChange={setView}
      turns={
        choices.length > 0 && (
          <div className="flex min-w-0 items-center gap-1">
            <div className="min-w-0 grow">
              <TurnPicker turns={{ choices, picked: shown.picked }} onPick={hasRun ? run.pick : onPickTurn} />
            </div>
            {canLinkTurns && <TurnLinkButton on={linked} onChange={onLink} />}
          </div>
        )
      }
      {...(canEdit && {
        onPin: () => pins.pin(nodeName, shown.itemLists, shown.truncated),
        onUnpin: () => pins.unpin(nodeName),
        onEdit(items, output) {
          const edited = editedPin(shown.itemLists, output, items);
          // A truncated list contains only the first items. If the person has removed some of them, the rest are their
          // own choice, and no longer count as the start of a longer list.
          const isPart = shown.truncated && edited.flat().length >= shown.itemLists.flat().length;
          pins.pin(nodeName, edited, isPart);
        },
      })}
    />
  );
}

interface TurnLinkButtonProps {
  on: boolean;
  onChange: (on: boolean) => void;
}

/** Sets whether choosing a pass in one data pane also changes the other. */
const TurnLinkButton = ({ on, onChange }: TurnLinkButtonProps) => (
  <Tooltip content={on ? '輸入與輸出會一起切換執行次數' : '輸入與輸出各自切換執行次數'}>
    <IconButton
      label={on ? '取消輸入與輸出一起切換' : '讓輸入與輸出一起切換'}
      className={cn(on && 'bg-primary-wash text-primary-ink')}
      onClick={() => onChange(!on)}
    >
      <Icon name={on ? 'link' : 'unlink'} />
    </IconButton>
  </Tooltip>
);
