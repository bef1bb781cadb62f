/*
 * Draws the bar of canvas tools in the bottom left corner. Zooming goes straight to React Flow,
 * while every other press is handed to a callback from the props. The bar keeps no state of its
 * own: what can be undone, which panels are on and how much room there is all come from outside.
 * `room` sets the direction of the bar, its dividers and the side of its tooltips.
 */
import { cn } from '@velmora/core/look/cn';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useReactFlow } from '@xyflow/react';
import type { Ref } from 'react';
import type { ToolbarRoom } from './toolbar-room';

export interface CanvasToolbarProps {
  /**
   * When false, tidy, undo and redo are left out together with the divider after them, so two
   * dividers never stand side by side.
   */
  editable: boolean;
  onShowAll: () => void;
  canUndo: boolean;
  canRedo: boolean;
  onUndo: () => void;
  onRedo: () => void;
  onTidy: () => void;
  runPanelOn: boolean;
  onToggleRunPanel: () => void;
  minimapOn: boolean;
  onToggleMinimap: () => void;
  offersMinimap: boolean;
  /**
   * Without `fits` the bar is hidden by a class but stays mounted, because `roomOf` has to keep
   * observing its element to notice when there is room again.
   */
  room: ToolbarRoom;
  barRef: Ref<HTMLDivElement>;
}

export function CanvasToolbar(props: CanvasToolbarProps) {
  const { editable, onShowAll, canUndo, canRedo, onUndo, onRedo, onTidy, room, barRef } = props;
  const { runPanelOn, onToggleRunPanel, minimapOn, onToggleMinimap, offersMinimap } = props;
  const { zoomIn, zoomOut } = useReactFlow();
  // The line runs crosswise to the bar: 1px wide in a row, 1px high in a column.
  const divider = (
    <span className={cn('shrink-0 bg-line', room.across ? 'mx-1 h-4 w-px' : 'my-1 h-px w-4')} />
  );
  return (
    <TooltipBox options={{ placement: room.across ? 'top' : 'right' }}>
      <div
        ref={barRef}
        data-over-canvas
        role="toolbar"
        aria-label="畫布工具"
        aria-orientation={room.across ? 'horizontal' : 'vertical'}
        className={cn(
          'absolute bottom-4 left-4 z-10 flex items-center rounded-lg border border-line bg-surface-2 p-1 shadow-md',
          !room.across && 'flex-col',
          !room.fits && 'hidden',
        )}
      >
        <Tool icon="plus" label="放大" onClick={() => void zoomIn()} />
        <Tool icon="minus" label="縮小" onClick={() => void zoomOut()} />
        <Tool icon="maximize" label="全部顯示" onClick={onShowAll} />
        {divider}
        {editable && (
          <>
            <Tool icon="layout" label="整理排版" keys="Shift+Alt+T" onClick={onTidy} />
            <Tool icon="undo" label="復原" keys="Ctrl+Z" isOff={!canUndo} onClick={onUndo} />
            <Tool icon="redo" label="重做" keys="Ctrl+Shift+Z" isOff={!canRedo} onClick={onRedo} />
            {divider}
          </>
        )}
        <Tool
          icon="chevronUpDown"
          label={runPanelOn ? '關閉執行面板' : '顯示執行面板'}
          isOn={runPanelOn}
          onClick={onToggleRunPanel}
        />
        {offersMinimap && (
          <Tool
            icon="map"
            label={minimapOn ? '關閉小地圖' : '顯示小地圖'}
            isOn={minimapOn}
            onClick={onToggleMinimap}
          />
        )}
      </div>
    </TooltipBox>
  );
}

interface ToolProps {
  icon: string;
  label: string;
  /**
   * Only shown in the tooltip, as in "復原（Ctrl+Z）". No key is bound here.
   */
  keys?: string;
  isOff?: boolean;
  /** Given only for a button that switches something on and off. */
  isOn?: boolean;
  onClick: () => void;
}

const Tool = ({ icon, label, keys, isOff = false, isOn = false, onClick }: ToolProps) => (
  <IconButton
    label={label}
    data-tip={keys ? `${label}（${keys}）` : label}
    // A button with `isOn` has no `aria-pressed`, because its label already says what the next press does.
    className={cn(isOn && 'bg-primary-wash text-primary-ink')}
    disabled={isOff}
    onClick={onClick}
  >
    <Icon name={icon} />
  </IconButton>
);
