import type Konva from 'konva';
import type { createStageCursor } from '../stage-cursor';

/**
 * Sets the cursor for the handle under the pointer. If a handle is removed, it gets no event that the pointer has left
 * it.
 */
export function createPointedHandle({ setCursor }: Pick<ReturnType<typeof createStageCursor>, 'setCursor'>) {
  let pointed: Konva.Node | null = null;
  return {
    enter(handle: Konva.Node, cursor: string) {
      pointed = handle;
      setCursor(cursor);
    },
    leave(handle: Konva.Node) {
      if (pointed !== handle) return;
      pointed = null;
      setCursor(null);
    },
  };
}
