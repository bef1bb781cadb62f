import type { ClientDrag } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type { PointerSession } from '../pointer-session';

/** Calls the drag with the distance between the pointer and its press, in pixels of the window. */
export function trackClientDrag(
  session: PointerSession,
  press: Pick<PointerEvent, 'clientX' | 'clientY' | 'pointerId'>,
  drag: ClientDrag,
): void {
  const { clientX, clientY } = press;
  session.track(
    (at) => drag.move(at.clientX - clientX, at.clientY - clientY, isSnapOffKeyHeld(at)),
    () => drag.end(),
    press,
  );
}

/** Returns whether Ctrl or Cmd is held, which switches off snapping. */
export function isSnapOffKeyHeld({ ctrlKey, metaKey }: Pick<PointerEvent, 'ctrlKey' | 'metaKey'>): boolean {
  return ctrlKey || metaKey;
}
