import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import type { SyntheticEvent } from 'react';
import { useOverwriteMark } from '../../contexts/use-overwrite-mark';
import { useCanvasContext } from '../canvas-context';

export interface NodeToolsProps {
  nodeName: string;
  isDisabled: boolean;
  /** False for an unknown node type, which the site refuses to run. */
  canRun: boolean;
}

/** The toolbar of one card. It acts on this node, whatever is selected. */
export function NodeTools({ nodeName, isDisabled, canRun }: NodeToolsProps) {
  const { onRunNode, onToggleDisabled, onAskDelete } = useCanvasContext();
  const mark = useOverwriteMark('run');
  const switchLabel = isDisabled ? '啟用' : '停用';
  return (
    // The element reaches down to the card, so that the pointer does not leave the card on its way to a button.
    <div
      className="nodrag nopan wf-tools absolute inset-x-0 bottom-full z-10 flex cursor-default justify-center pb-2"
      role="group"
      aria-label={nodeName}
      data-test="node-tools"
      onPointerDown={stopPropagation}
      onMouseDown={stopPropagation}
      onClick={stopPropagation}
      onDoubleClick={stopPropagation}
    >
      <div className="flex rounded-md border">
        {canRun && (
          <IconButton {...mark} label="執行節點" data-tip="執行節點" onClick={() => onRunNode(nodeName)}>
            <Icon name="play" />
          </IconButton>
        )}
        <IconButton label={switchLabel} data-tip={switchLabel} onClick={() => onToggleDisabled(nodeName)}>
          <Icon name="power" />
        </IconButton>
        <IconButton
          label="刪除"
          data-tip="刪除"
          tone="danger"
          className="text-danger-ink"
          onClick={() => onAskDelete(nodeName)}
        >
          <Icon name="trash" />
        </IconButton>
      </div>
    </div>
  );
}

/** A press on the toolbar, or between two buttons, neither selects nor opens the card. */
const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();
