import { connectionName, type EdgeData } from '@velmora/core/workflow/graph/canvas-cards';
import type { ConnectionRunState } from '@velmora/core/workflow/graph/node-run-state';
import { BaseEdge, type Edge, type EdgeProps } from '@xyflow/react';
import { memo, useEffect, useMemo, useState } from 'react';
import { useWorkflowRun } from '../../contexts/run-context';
import { useCanvasBlocks } from '../canvas-blocks';
import { useCanvasContext, useConnectionCrossings } from '../canvas-context';
import { useConnectionRunState } from '../run-readers';
import { backAlongCurve, curveBetween, curvePath, pointOfCurve } from './curve';
import { RemoveConnectionButton } from './remove-connection-button';
import { routeOf } from './route-of';
import { middleOf, roundedPath } from './run-of-points';

/** `hovered` is set by the canvas, which also brings the connection to the front. */
export type DrawnConnectionProps = Pick<
  EdgeProps<Edge<EdgeData & { hovered?: boolean }, 'graph'>>,
  'id' | 'source' | 'target' | 'sourceX' | 'sourceY' | 'targetX' | 'targetY' | 'selected' | 'data'
>;

const CORNER = 8;
const ARROW_LENGTH = 8;
const ARROW_HALF = 4.5;

/** The values are in the canvas's stylesheet. */
const RUN_COLOUR: Record<ConnectionRunState, string> = {
  success: 'var(--wf-edge-ok)',
  failed: 'var(--wf-edge-bad)',
};

/** A connection from an output of a card to an input of another. */
export const DrawnConnection = memo(function DrawnConnection(props: DrawnConnectionProps) {
  const { id, selected, data, source, target } = props;
  const { editable } = useCanvasContext();
  const [isButtonHovered, setIsButtonHovered] = useState(false);
  const runState = useConnectionRunState(
    useWorkflowRun().runState,
    { id: source, name: data?.from ?? '' },
    { id: target, name: data?.to ?? '' },
  );
  const { path, middle, arrow, crosses } = useConnectionPath(props);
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
        <RemoveConnectionButton
          connectionId={id}
          connectionName={connectionName(data)}
          at={middle}
          isShown={isLit}
          onHover={setIsButtonHovered}
        />
      )}
    </>
  );
});

/** Returns the path of a connection. It is only calculated again when one of its ends or a card near it has moved. */
function useConnectionPath({ source, target, sourceX, sourceY, targetX, targetY }: DrawnConnectionProps) {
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

/** Returns a triangle with its tip at the input, in the direction of the connection. */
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

function useReportedCrossing(connectionId: string, crosses: boolean): void {
  const crossings = useConnectionCrossings();
  useEffect(
    () => crossings.getState().setCrossing(connectionId, crosses),
    [crossings, connectionId, crosses],
  );
  useEffect(() => () => crossings.getState().setCrossing(connectionId, false), [crossings, connectionId]);
}
