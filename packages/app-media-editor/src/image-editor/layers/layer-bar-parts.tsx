/*
 * Holds the controls of the selected layer's toolbar: two handles to drag and two buttons that act
 * at once. A handle asks the store to start a drag, and only if the store returns one is it passed
 * to the toolbar's pointer session, which both handles share. The buttons call the store on
 * pointer down.
 */
import { cn } from '@velmora/core/look/cn';
import { NO_TEXT_BOX } from '@velmora/core/media-editor/image-editor/layer-box';
import { takeHandlePress } from '@velmora/hooks/media-editor/image-editor/layer-bar-press';
import type { ComponentProps, MouseEvent, PointerEvent } from 'react';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';
import { useLayerGeometry } from '../stage/layer-geometry-provider';
import { trackClientDrag } from '../stage/marks/track-client-drag';
import { clientPointOf, isMainPress, type PointerSession } from '../stage/pointer-session';

const PART_CLASS =
  'flex size-6 shrink-0 touch-none items-center justify-center rounded-md transition-colors hover:bg-surface-hover';

const ICON_SIZE = 14;

export interface BarHandleProps {
  layerId: string;
  /** The toolbar's own session. */
  session: PointerSession;
}

export function RotateHandle({ layerId, session }: BarHandleProps) {
  const { store } = useEditor();
  const points = useLayerGeometry();
  const press = (event: PointerEvent) => {
    // This comes before the check for the main button, so it also runs for presses that start no
    // drag.
    takeHandlePress(event);
    const middle = isMainPress(event) && points?.middleOf(layerId);
    if (!points || !middle) return;
    const client = clientPointOf(event);
    // The store gets each position twice, in canvas and in window coordinates, at the start and
    // again at each move.
    const turn = store.getState().startRotate(layerId, middle, points.toCanvas(client), client);
    if (!turn) return;
    session.track((at) => turn.move(points.toCanvas(clientPointOf(at)), clientPointOf(at)), turn.end, event);
  };
  return (
    <span data-test="rotate-handle" onPointerDown={press} className={cn(PART_CLASS, 'cursor-grab')}>
      <EditorIcon name="rotate-cw" size={ICON_SIZE} />
    </span>
  );
}

export function MoveHandle({ layerId, session }: BarHandleProps) {
  const { store } = useEditor();
  // Unlike rotating, which needs the middle of the layer, a move can start without a geometry
  // provider.
  const textBox = useLayerGeometry()?.textBox ?? NO_TEXT_BOX;
  const press = (event: PointerEvent) => {
    takeHandlePress(event);
    const drag = isMainPress(event) && store.getState().startMoveHandle(layerId, textBox);
    if (drag) trackClientDrag(session, event, drag);
  };
  return (
    <span data-test="move-handle" onPointerDown={press} className={cn(PART_CLASS, 'cursor-move')}>
      <EditorIcon name="move" size={ICON_SIZE} />
    </span>
  );
}

export function LockButton({ layerId, isLocked }: { layerId: string; isLocked: boolean }) {
  const { store } = useEditor();
  return (
    <BarButton
      aria-label="鎖定"
      aria-pressed={isLocked}
      onAct={() => store.getState().toggleLayerLock(layerId)}
      className="hover:text-warning aria-pressed:text-warning"
    >
      <EditorIcon name={isLocked ? 'lock' : 'unlock'} size={ICON_SIZE} />
    </BarButton>
  );
}

export function DeleteButton({ layerId }: { layerId: string }) {
  const { store } = useEditor();
  return (
    <BarButton
      aria-label="刪除"
      onAct={() => store.getState().removeLayer(layerId)}
      className="hover:text-danger-ink"
    >
      <EditorIcon name="trash" size={ICON_SIZE} />
    </BarButton>
  );
}

/** Acts when it is pressed and not when it is released. Clicks by the keyboard count too. */
function BarButton({ onAct, className, ...rest }: ComponentProps<'button'> & { onAct(): void }) {
  return (
    <button
      {...rest}
      type="button"
      onPointerDown={(event) => {
        event.stopPropagation();
        if (isMainPress(event)) onAct();
      }}
      onClick={(event: MouseEvent) => {
        event.stopPropagation();
        // The detail of a click counts the presses of the pointer and is 0 for a click by the
        // keyboard. A click by the mouse has 1 or more and is skipped, because the pointer down
        // has already acted. Otherwise one click would toggle a lock twice and leave it as it was.
        if (event.detail === 0) onAct();
      }}
      className={cn(PART_CLASS, 'cursor-pointer', className)}
    />
  );
}
