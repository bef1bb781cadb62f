import type Konva from 'konva';
import type { createStageCursor } from '../stage-cursor';

/** Shows the cursor of the handle under the pointer. A handle that is taken away hears no pointer leave it. */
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
