import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import type { MouseEvent } from 'react';

export interface PaneDividerProps {
  /** The name of the pane on the left. */
  pane: string;
  onGrab: (press: MouseEvent) => void;
}

/** The right edge of a pane, which can be dragged. It exists only if the panes are side by side. */
export function PaneDivider({ pane, onGrab }: PaneDividerProps) {
  return (
    <Tooltip content="拖曳調整寬度，雙擊還原預設寬度">
      <div
        role="separator"
        aria-orientation="vertical"
        aria-label={`調整${pane}的寬度`}
        onMouseDown={onGrab}
        className="absolute inset-y-0 right-0 z-20 w-1 cursor-col-resize transition-colors hover:bg-primary max-xl:hidden"
      />
    </Tooltip>
  );
}
