import { cn } from '@velmora/core/cn';
import { inputLineCount, outputLineCount } from '@velmora/core/workflow/canvas/node-lines';
import type { CardData } from '@velmora/core/workflow/graph/canvas-cards';
import { handleId } from '@velmora/core/workflow/graph/canvas-handles';
import { nodeRunData } from '@velmora/core/workflow/graph/node-run-state';
import type { RunNodeStatus } from '@velmora/core/workflow/run/run-node-status';
import { Icon } from '@velmora/ui/button/icon';
import { Handle, Position, useUpdateNodeInternals, type Node, type NodeProps } from '@xyflow/react';
import { memo, useEffect, useRef } from 'react';
import { useWorkflowRun } from '../../contexts/run-context';
import { useCanvasContext } from '../canvas-context';
import { useNodeRunState } from '../run-readers';
import { NodeTools } from './node-tools';
import { NodeTypeIcon } from './node-type-icon';
import { PICKED_CLASS } from './picked-look';

export type NodeCardProps = Pick<
  NodeProps<Node<CardData, 'trigger' | 'node' | 'unknown'>>,
  'id' | 'type' | 'data' | 'selected' | 'isConnectable'
>;

/** Drawn over the border, so that a card that lights up neither moves nor shows a grey edge. */
const STATE_LINE: Record<RunNodeStatus, string> = {
  waiting: 'wf-waiting',
  running: 'wf-running',
  success: 'outline-2 -outline-offset-1 outline-success',
  failed: 'outline-2 -outline-offset-1 outline-danger',
  cancelled: 'outline-2 -outline-offset-1 outline-edge',
  skipped: 'opacity-40',
};

const COUNT_CLASS =
  'pointer-events-auto min-w-5 rounded-full px-1.5 text-center text-xs/5 font-semibold text-surface-3 ring-2 ring-surface-4';

/** One node on the canvas: what it is, where lines join it, and how it did in the watched run. */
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
  } = nodeRunData(useNodeRunState(useWorkflowRun().runState, node.name));

  const inputs = kind === 'trigger' ? 0 : inputLineCount(type, node.parameters);
  const outputs = outputLineCount(type);
  useMeasuredDots(id, inputs, outputs);

  const isUnknown = kind === 'unknown';
  const isDisabled = node.disabled === true;
  return (
    <>
      {editable && <NodeTools nodeName={node.name} isDisabled={isDisabled} canRun={!isUnknown} />}
      <div
        data-test="node-card"
        data-state={state}
        className={cn(
          'relative size-24 rounded-xl border border-edge bg-surface-2 shadow-sm',
          kind === 'trigger' && 'rounded-l-[48px]',
          isUnknown && 'border-dashed bg-surface text-muted',
          isDisabled && 'border-dashed opacity-50',
          state && STATE_LINE[state],
          selected && PICKED_CLASS,
        )}
      >
        {Array.from({ length: inputs }, (_, at) => (
          <Handle
            key={at}
            type="target"
            position={Position.Left}
            id={handleId('inputs', at)}
            style={{ top: lineTop(at, inputs) }}
            isConnectable={isConnectable}
          />
        ))}
        <NodeTypeIcon
          name={isUnknown ? '' : (type?.icon ?? '')}
          className={cn(
            'absolute inset-0 items-center justify-center text-4xl [&_svg]:stroke-[1.5]',
            !isUnknown && 'text-primary-ink',
          )}
        />
        <div className="pointer-events-none absolute top-2 right-2 flex gap-1 text-sm text-warning">
          {pinned !== undefined && <Icon name="pinFilled" role="img" aria-label="已釘選資料" />}
          {isUnknown && <Icon name="alert" role="img" aria-label="這個節點類型不存在" />}
        </div>
        <div className="pointer-events-none absolute -right-1.5 -bottom-1.5 flex gap-1">
          {turnCount > 1 && <Count look="bg-muted" count={turnCount} label={`執行次數：${turnCount} 次`} />}
          {state === 'success' && itemCount > 0 && (
            <Count look="bg-success" count={itemCount} label={`送出筆數：${itemCount} 筆`} />
          )}
        </div>
        {Array.from({ length: outputs }, (_, at) => (
          <Handle
            key={at}
            type="source"
            position={Position.Right}
            id={handleId('outputs', at)}
            style={{ top: lineTop(at, outputs) }}
            isConnectable={isConnectable}
          />
        ))}
        {outputs > 1 &&
          type?.outputNames.slice(0, outputs).map(
            (name, at) =>
              name !== '' && (
                <span
                  key={at}
                  className="pointer-events-none absolute left-full ml-2 -translate-y-1/2 rounded-full bg-surface-2 px-1.5 text-xs/5 whitespace-nowrap text-ink ring ring-line"
                  style={{ top: lineTop(at, outputs) }}
                >
                  {name}
                </span>
              ),
          )}
        <div className="pointer-events-none absolute top-full left-1/2 mt-3 w-40 -translate-x-1/2 text-center">
          <div className="truncate text-sm font-semibold">{node.name}</div>
          <div className="truncate text-xs text-muted">{type?.label || node.type || '未知的節點'}</div>
        </div>
      </div>
    </>
  );
});

const Count = ({ look, count, label }: { look: string; count: number; label: string }) => (
  <span role="img" aria-label={label} data-tip={label} className={cn(COUNT_CLASS, look)}>
    {count}
  </span>
);

/** How far down its side a dot sits. */
export const lineTop = (index: number, count: number): string => `${((index + 1) / (count + 1)) * 100}%`;

/**
 * React Flow measures the dots of a card when it is drawn first, and later only when the card changes its size. No line
 * can join a dot that was not measured.
 */
function useMeasuredDots(id: string, inputs: number, outputs: number): void {
  const measure = useUpdateNodeInternals();
  const dots = `${inputs} ${outputs}`;
  const measured = useRef(dots);
  useEffect(() => {
    if (measured.current === dots) return;
    measured.current = dots;
    measure(id);
  }, [id, dots, measure]);
}
