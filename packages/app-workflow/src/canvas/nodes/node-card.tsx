import { cn } from '@velmora/core/look/cn';
import { outputNamesOf } from '@velmora/core/workflow/canvas/inputs-and-outputs';
import type { CardData } from '@velmora/core/workflow/graph/canvas-cards';
import { handleId, type HandleMode } from '@velmora/core/workflow/graph/canvas-handles';
import { nodeRunData } from '@velmora/core/workflow/graph/node-run-state';
import type { RunNodeStatus } from '@velmora/core/workflow/run/run-node-status';
import { Icon } from '@velmora/ui/button/icon';
import { Handle, Position, useUpdateNodeInternals, type Node, type NodeProps } from '@xyflow/react';
import { memo, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../../contexts/editor-context';
import { useWorkflowRun } from '../../contexts/run-context';
import { useCanvasContext } from '../canvas-context';
import { useNodeRunState } from '../run-readers';
import { handleCounts } from './handle-counts';
import { useHiddenWhenFar } from './far-cards';
import { NodeTools } from './node-tools';
import { NodeTypeIcon } from './node-type-icon';
import { PICKED_CLASS } from './picked-look';

export type NodeCardProps = Pick<
  NodeProps<Node<CardData, 'trigger' | 'node' | 'unknown'>>,
  'id' | 'type' | 'data' | 'selected' | 'isConnectable'
>;

/** This is drawn above the border, so that a highlighted card neither moves nor has a grey edge. */
const STATE_OUTLINE: Record<RunNodeStatus, string> = {
  waiting: 'wf-waiting',
  running: 'wf-running',
  success: 'outline-2 -outline-offset-1 outline-success',
  failed: 'outline-2 -outline-offset-1 outline-danger',
  cancelled: 'outline-2 -outline-offset-1 outline-edge',
  skipped: '',
};

const COUNT_CLASS =
  'pointer-events-auto min-w-5 rounded-full px-1.5 text-center text-xs/5 font-semibold text-surface-3 ring-2 ring-surface-4';

/**
 * One node on the canvas: its type, its inputs and outputs, and its state in the displayed run.
 *
 * Hundreds of cards are moved at each frame of a drag. Then every element with a transform, an opacity, a clip or a
 * position of its own costs time, so a card has few of them. For the same reason, a name is only clipped if it may be
 * too long for its 160 pixels. Positions inside of the card are relative to React Flow's own element around it, which
 * has the size of the square.
 */
export const NodeCard = memo(function NodeCard({
  id,
  type: kind,
  data,
  selected,
  isConnectable,
}: NodeCardProps) {
  const { node, type, pinned } = data;
  const { editable } = useCanvasContext();
  const {
    state,
    itemCount = 0,
    turnCount = 0,
  } = nodeRunData(useNodeRunState(useWorkflowRun().runState, node));

  const { inputs, outputs } = handleCounts({ type: kind, data });
  useMeasuredHandles(id, inputs, outputs);
  const ref = useHiddenWhenFar();

  const label = type?.label || node.type || '未知的節點';
  const isUnknown = kind === 'unknown';
  // Until the types are read, it is not known whether this one exists.
  const isMissing = useStore(useEditorStore(), ({ nodeTypes }) => isUnknown && nodeTypes.length > 0);
  const isDisabled = node.disabled === true;
  // A toolbar is only drawn once it is needed. Together, they would be half of the elements of a large workflow.
  const [hasTools, setHasTools] = useState(false);
  const addTools = () => setHasTools(true);
  return (
    <>
      {/* The inputs and outputs, with their names and counts, stay opaque when a card is faded, because they cover
          the ends of connections. */}
      <div
        ref={ref}
        // For the keyboard: the canvas selects the focused card, and Enter opens it.
        tabIndex={0}
        role="button"
        data-test="node-card"
        data-state={state}
        onPointerEnter={addTools}
        onFocus={addTools}
        className={cn('size-24', isDisabled && 'opacity-50', state === 'skipped' && 'opacity-40')}
      >
        <div
          className={cn(
            'flex size-24 items-center justify-center rounded-xl border border-edge bg-surface-2 text-4xl text-primary-ink shadow-sm',
            kind === 'trigger' && 'rounded-l-[48px]',
            isUnknown && 'bg-surface text-muted',
            (isUnknown || isDisabled) && 'border-dashed',
            state && STATE_OUTLINE[state],
            selected && PICKED_CLASS,
          )}
        >
          <NodeTypeIcon name={isUnknown ? '' : (type?.icon ?? '')} className="[&_svg]:stroke-[1.5]" />
        </div>
        <div className="pointer-events-none mt-3 -ml-8 w-40 text-center whitespace-nowrap">
          <div className={cn('text-sm font-semibold', node.name.length > 11 && 'truncate')}>
            {firstHundred(node.name)}
          </div>
          <div className={cn('text-xs text-muted', label.length > 13 && 'truncate')}>
            {firstHundred(label)}
          </div>
        </div>
      </div>
      {/* The buttons come after the card, so that the Tab key goes from the card to them. */}
      {editable && hasTools && <NodeTools nodeName={node.name} isDisabled={isDisabled} canRun={!isUnknown} />}
      {(pinned !== undefined || isMissing) && (
        <div className="pointer-events-none absolute top-2 right-2 flex gap-1 text-sm text-warning">
          {pinned !== undefined && <Icon name="pinFilled" role="img" aria-label="已釘選資料" />}
          {isMissing && <Icon name="alert" role="img" aria-label="這個節點類型不存在" />}
        </div>
      )}
      <Handles side="inputs" count={inputs} isConnectable={isConnectable} />
      {state && (
        <div className="pointer-events-none absolute -right-1.5 -bottom-1.5 flex gap-1">
          {turnCount > 1 && <Count look="bg-muted" count={turnCount} label={`執行次數：${turnCount} 次`} />}
          {state === 'success' && itemCount > 0 && (
            <Count look="bg-success" count={itemCount} label={`送出筆數：${itemCount} 筆`} />
          )}
        </div>
      )}
      <Handles side="outputs" count={outputs} isConnectable={isConnectable} />
      {outputs > 1 &&
        outputNamesOf(type, node).map(
          (name, at) =>
            name !== '' && (
              <span
                key={at}
                className="pointer-events-none absolute left-full -mt-2.5 ml-2 rounded-full bg-surface-2 px-1.5 text-xs/5 whitespace-nowrap text-ink ring ring-line"
                style={{ top: topOf(at, outputs) }}
              >
                {name}
              </span>
            ),
        )}
    </>
  );
});

interface HandlesProps {
  side: HandleMode;
  count: number;
  isConnectable: boolean;
}

/** The inputs or outputs of a card. */
const Handles = ({ side, count, isConnectable }: HandlesProps) =>
  Array.from({ length: count }, (_, at) => (
    <Handle
      key={at}
      type={side === 'inputs' ? 'target' : 'source'}
      position={side === 'inputs' ? Position.Left : Position.Right}
      id={handleId(side, at)}
      style={{ top: topOf(at, count) }}
      isConnectable={isConnectable}
    />
  ));

const Count = ({ look, count, label }: { look: string; count: number; label: string }) => (
  <span role="img" aria-label={label} data-tip={label} className={cn(COUNT_CLASS, look)}>
    {count}
  </span>
);

/** This is far more than the card can show. A file may contain names of any length. */
const firstHundred = (words: string) => words.slice(0, 100);

/** Returns the vertical position of an input or output on its side. */
const topOf = (index: number, count: number): string => `${((index + 1) / (count + 1)) * 100}%`;

/**
 * React Flow measures the inputs and outputs when a card is first rendered, and later only if its size changes. A
 * connection can only end at one that was measured.
 */
function useMeasuredHandles(id: string, inputs: number, outputs: number): void {
  const measure = useUpdateNodeInternals();
  const handles = `${inputs} ${outputs}`;
  const measured = useRef(handles);
  useEffect(() => {
    if (measured.current === handles) return;
    measured.current = handles;
    measure(id);
  }, [id, handles, measure]);
}
