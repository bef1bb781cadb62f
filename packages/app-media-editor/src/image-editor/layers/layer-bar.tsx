import { cn } from '@velmora/core/look/cn';
import { titleBarHeight } from '@velmora/core/web/title-bar-height';
import { keepOnBar } from '@velmora/hooks/media-editor/image-editor/layer-bar-press';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useCallback, useState, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { useEditor } from '../editor-context';
import type { LayerGeometry } from '../stage/layer-geometry';
import { useLayerGeometry } from '../stage/layer-geometry-provider';
import { usePointerSession } from '../stage/pointer-session';
import { DeleteButton, LockButton, MoveHandle, RotateHandle } from './layer-bar-parts';

export interface LayerBarProps {
  layerId: string;
  isLocked: boolean;
  /** False while a layer is being moved, rotated or resized. */
  visible: boolean;
}

const NO_PLACES: Pick<LayerGeometry, 'barPlaceOf' | 'subscribe'> = {
  barPlaceOf: () => null,
  subscribe: () => () => {},
};

/**
 * The toolbar below the selected layer. It is above all other parts of the editor, but below dialogs and the title bar.
 */
export function LayerBar({ layerId, isLocked, visible }: LayerBarProps) {
  const session = usePointerSession();
  const isListOpen = useImageEditorStore(useEditor().store, ({ layerListOpen }) => layerListOpen);
  const { barPlaceOf, subscribe } = useLayerGeometry() ?? NO_PLACES;
  const place = useSyncExternalStore(
    subscribe,
    useCallback(() => barPlaceOf(layerId), [barPlaceOf, layerId]),
  );
  const [topEdge] = useState(titleBarHeight);
  const isUnderTitleBar = place !== null && topEdge > 0 && place.top < topEdge;
  if (!place || (visible && isUnderTitleBar)) return null;
  return createPortal(
    <div
      ref={(bar) => {
        keepTap(bar);
        return () => giveFocusBack(bar);
      }}
      data-test="layer-bar"
      onPointerDown={keepOnBar}
      onClick={keepOnBar}
      style={place}
      className={cn(
        'fixed z-30 flex -translate-x-1/2 touch-none gap-1 rounded-lg border border-line bg-surface-2 p-1 text-ink shadow-md select-none',
        // It stays mounted while it is hidden, because touch events end when the handle that is being dragged is
        // removed.
        !visible && 'invisible',
        // On a phone, the 「圖層」 panel covers the canvas.
        isListOpen && 'max-md:invisible',
      )}
    >
      <RotateHandle layerId={layerId} session={session} />
      <MoveHandle layerId={layerId} session={session} />
      <LockButton layerId={layerId} isLocked={isLocked} />
      <DeleteButton layerId={layerId} />
    </div>,
    document.body,
  );
}

/** A press hides the toolbar. On a touch screen, the browser would then send the click to the element below. */
function keepTap(bar: HTMLElement | null): void {
  bar?.addEventListener('touchstart', (event) => event.preventDefault(), { passive: false });
}

function giveFocusBack(bar: HTMLElement | null): void {
  if (!bar?.contains(document.activeElement)) return;
  document.querySelector<HTMLElement>('[data-test="image-editor"]')?.focus({ preventScroll: true });
}
