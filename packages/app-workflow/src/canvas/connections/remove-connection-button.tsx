import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { EdgeLabelRenderer } from '@xyflow/react';
import type { CSSProperties } from 'react';
import { useCanvasContext } from '../canvas-context';

export interface RemoveConnectionButtonProps {
  connectionId: string;
  connectionName: string;
  /** The middle of the connection. */
  at: Point;
  isShown: boolean;
  /**
   * Called when the pointer enters or leaves the button. The connection does not notice that itself, because the button
   * is not inside of it.
   */
  onHover: (isHovered: boolean) => void;
}

/**
 * The × button in the middle of a connection. It has the same size at every zoom. The stylesheet draws the ×, because
 * hidden icons in hundreds of buttons would take time whenever a workflow is opened or left.
 */
export function RemoveConnectionButton({
  connectionId,
  connectionName,
  at,
  isShown,
  onHover,
}: RemoveConnectionButtonProps) {
  const { onRemoveConnection, onConnectionMenu } = useCanvasContext();
  return (
    <EdgeLabelRenderer>
      <button
        type="button"
        aria-label={`移除${connectionName}`}
        data-shown={isShown}
        className="nodrag nopan wf-remove-connection"
        // A hidden button stays at the origin, because positioning hundreds would cause a layout of the page at each
        // frame of a drag.
        style={{ '--wf-x': `${at.x}px`, '--wf-y': `${at.y}px` } as CSSProperties}
        onPointerEnter={() => onHover(true)}
        onPointerLeave={() => onHover(false)}
        onClick={(event) => {
          event.stopPropagation();
          onRemoveConnection(connectionId);
        }}
        onContextMenu={(event) => {
          event.stopPropagation();
          onConnectionMenu(event, connectionId);
        }}
      />
    </EdgeLabelRenderer>
  );
}
