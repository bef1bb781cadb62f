import { edgeName, type EdgeData } from '@velmora/core/workflow/graph/canvas-cards';
import type { EdgeRunState } from '@velmora/core/workflow/graph/node-run-state';
import { BaseEdge, type Edge, type EdgeProps } from '@xyflow/react';
import { memo, useEffect, useMemo, useState } from 'react';
import { useWorkflowRun } from '../../contexts/run-context';
import { useCanvasBlocks } from '../canvas-blocks';
import { useCanvasContext, useEdgeCrossings } from '../canvas-context';
import { useEdgeRunState } from '../run-readers';
import { backAlongCurve, curveBetween, curvePath, pointOfCurve } from './curve';
import { RemoveEdgeButton } from './remove-edge-button';
import { routeOf } from './route-of';
import { middleOf, roundedPath } from './run-of-points';

/** `hovered` is set by the canvas, which also brings the line to the front. */
export type GraphEdgeProps = Pick<
  EdgeProps<Edge<EdgeData & { hovered?: boolean }, 'graph'>>,
  'id' | 'source' | 'target' | 'sourceX' | 'sourceY' | 'targetX' | 'targetY' | 'selected' | 'data'
>;

const CORNER = 8;
const ARROW_LENGTH = 8;
const ARROW_HALF = 4.5;

/** The values are in the canvas's stylesheet. */
const RUN_COLOUR: Record<EdgeRunState, string> = {
  success: 'var(--wf-edge-ok)',
  failed: 'var(--wf-edge-bad)',
};

/** One line from an output of a card to an input of another. */
export const GraphEdge = memo(function GraphEdge(props: GraphEdgeProps) {
  const { id, selected, data, source, target } = props;
  const { editable } = useCanvasContext();
  const [isButtonHovered, setIsButtonHovered] = useState(false);
  const runState = useEdgeRunState(
    useWorkflowRun().runState,
    { id: source, name: data?.from ?? '' },
    { id: target, name: data?.to ?? '' },
  );
  const { path, middle, arrow, crosses } = useLinePath(props);
  useReportedCrossing(id, crosses);

  const isLit = Boolean(selected || data?.hovered || isButtonHovered);
  // The colour is set by `style`, because CSS variables don't work in SVG attributes.
  const colour = runState ? RUN_COLOUR[runState] : isLit ? 'var(--wf-edge-live)' : 'var(--wf-edge)';
  const width = isLit ? 2.5 : runState ? 2 : 1.5;
  return (
    <>
      <BaseEdge path={path} style={{ stroke: colour, strokeWidth: width }} />
      <path className="wf-arrow" d={arrow} style={{ fill: colour }} />
      {editable && data && (
        <RemoveEdgeButton
          edgeId={id}
          edgeName={edgeName(data)}
          at={middle}
          isShown={isLit}
          onHover={setIsButtonHovered}
        />
      )}
    </>
  );
});

/** Returns the path of a line. It is only calculated again when one of its ends or a card near it has moved. */
function useLinePath({ source, target, sourceX, sourceY, targetX, targetY }: GraphEdgeProps) {
  const blocks = useCanvasBlocks({ x: sourceX, y: sourceY }, { x: targetX, y: targetY });
  return useMemo(() => {
    const [from, to] = [
      { x: sourceX, y: sourceY },
      { x: targetX, y: targetY },
    ];
    const curve = curveBetween(from, to);
    const { points, crosses } = routeOf({ from, to, source, target, blocks, curve });
    const before = points ? points.at(-2)! : backAlongCurve(curve, ARROW_LENGTH);
    return {
      path: points ? roundedPath(points, CORNER) : curvePath(curve),
      middle: points ? middleOf(points) : pointOfCurve(curve, 0.5),
      arrow: arrowAt(to, before),
      crosses,
    };
  }, [source, target, sourceX, sourceY, targetX, targetY, blocks]);
}

/** Returns a triangle with its tip at the input, in the direction of the line. */
function arrowAt(tip: { x: number; y: number }, before: { x: number; y: number }): string {
  const length = Math.hypot(tip.x - before.x, tip.y - before.y);
  const [along, across] = length > 0 ? [(tip.x - before.x) / length, (tip.y - before.y) / length] : [1, 0];
  const corner = (side: number) => {
    const x = tip.x - ARROW_LENGTH * along - side * ARROW_HALF * across;
    const y = tip.y - ARROW_LENGTH * across + side * ARROW_HALF * along;
    return `${x.toFixed(1)},${y.toFixed(1)}`;
  };
  return `M ${tip.x},${tip.y} L ${corner(1)} L ${corner(-1)} Z`;
}

function useReportedCrossing(edgeId: string, crosses: boolean): void {
  const crossings = useEdgeCrossings();
  useEffect(() => crossings.getState().setCrossing(edgeId, crosses), [crossings, edgeId, crosses]);
  useEffect(() => () => crossings.getState().setCrossing(edgeId, false), [crossings, edgeId]);
}
