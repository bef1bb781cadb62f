import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { EdgeLabelRenderer } from '@xyflow/react';
import type { CSSProperties } from 'react';
import { useCanvasContext } from '../canvas-context';

export interface RemoveEdgeButtonProps {
  edgeId: string;
  edgeName: string;
  /** The middle of the line. */
  at: Point;
  isShown: boolean;
  /**
   * Called when the pointer enters or leaves the button. The line does not notice that itself, because the button is
   * not inside of it.
   */
  onHover: (isHovered: boolean) => void;
}

/**
 * The × button in the middle of a line. It has the same size at every zoom. The stylesheet draws the ×, because hidden
 * icons in hundreds of buttons would take time whenever a workflow is opened or left.
 */
export function RemoveEdgeButton({ edgeId, edgeName, at, isShown, onHover }: RemoveEdgeButtonProps) {
  const { onRemoveEdge, onEdgeMenu } = useCanvasContext();
  return (
    <EdgeLabelRenderer>
      <button
        type="button"
        aria-label={`移除${edgeName}`}
        data-shown={isShown}
        className="nodrag nopan wf-remove-edge"
        // A hidden button stays at the origin, because positioning hundreds would cause a layout of the page at each
        // frame of a drag.
        style={{ '--wf-x': `${at.x}px`, '--wf-y': `${at.y}px` } as CSSProperties}
        onPointerEnter={() => onHover(true)}
        onPointerLeave={() => onHover(false)}
        onClick={(event) => {
          event.stopPropagation();
          onRemoveEdge(edgeId);
        }}
        onContextMenu={(event) => {
          event.stopPropagation();
          onEdgeMenu(event, edgeId);
        }}
      />
    </EdgeLabelRenderer>
  );
}
