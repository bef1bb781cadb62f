import type { ClientDrag } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type { PointerSession } from '../pointer-session';

/** Tells a drag how far the pointer is from its press, in window pixels. */
export function trackClientDrag(
  session: PointerSession,
  press: Pick<PointerEvent, 'clientX' | 'clientY' | 'pointerId'>,
  drag: ClientDrag,
): void {
  const { clientX, clientY } = press;
  session.track(
    (at) => drag.move(at.clientX - clientX, at.clientY - clientY, holdsSnapOff(at)),
    () => drag.end(),
    press,
  );
}

/** Nothing snaps while Ctrl or Cmd is held. */
export function holdsSnapOff({ ctrlKey, metaKey }: Pick<PointerEvent, 'ctrlKey' | 'metaKey'>): boolean {
  return ctrlKey || metaKey;
}
