/*
 * Draws a line across the canvas for each snap guide in the store. Each store change runs the same
 * drawing function, which compares the guides and the canvas size with what was last drawn and
 * rebuilds all lines only if they differ. Stopping ends the subscription and removes the group.
 */
import type { SnapGuide } from '@velmora/core/media-editor/image-editor/layer';
import type { ScenePart } from '../scene-parts';

/** The lines to which something snaps while it is moved. */
export const createSnapGuideMarks: ScenePart = ({ konva, store, marksScene, markColours, geometry }) => {
  // The lines ignore the pointer, so they never cover the layer being dragged.
  const group = new konva.Group({ name: 'snap-guides', listening: false });
  marksScene.add(group);

  const lineAt = ({ type }: SnapGuide, points: number[]) =>
    new konva.Line({
      name: 'snap-guide',
      points,
      stroke: type === 'canvas' ? markColours.canvasGuide : markColours.layerGuide,
      // A width in canvas units would be too thin if the canvas is shown small.
      strokeWidth: Math.max(1, 1 / geometry.viewport().scale),
    });

  let drawn: Record<'snapGuidesX' | 'snapGuidesY', readonly SnapGuide[]> = {
    snapGuidesX: [],
    snapGuidesY: [],
  };
  let drawnSize = store.getState().canvasSize;
  const draw = () => {
    const { snapGuidesX, snapGuidesY, canvasSize } = store.getState();
    const { width, height } = canvasSize;
    const hasGuides = snapGuidesX.length + snapGuidesY.length > 0;
    // Lines span the whole canvas, so a new size matters only while there are guides. Without
    // guides the stored size may go stale, which is harmless: the next guide differs from the
    // empty lists and forces a redraw.
    const isSameSize = width === drawnSize.width && height === drawnSize.height;
    const isSame =
      areSame(snapGuidesX, drawn.snapGuidesX) &&
      areSame(snapGuidesY, drawn.snapGuidesY) &&
      (isSameSize || !hasGuides);
    if (isSame) return;
    drawn = { snapGuidesX, snapGuidesY };
    drawnSize = canvasSize;
    group.destroyChildren();
    // The line is in the middle of the pixels that start at the guide's position.
    for (const guide of snapGuidesX) {
      // A guide at 200 is drawn at 200.5, so a line one unit wide covers 200 to 201.
      const x = guide.position + 0.5;
      group.add(lineAt(guide, [x, 0, x, height]));
    }
    for (const guide of snapGuidesY) {
      const y = guide.position + 0.5;
      group.add(lineAt(guide, [0, y, width, y]));
    }
  };
  draw();
  const unsubscribe = store.subscribe(draw);
  return {
    stop() {
      // Unsubscribing comes first, so that no store change draws into the destroyed group.
      unsubscribe();
      group.destroy();
    },
  };
};

/**
 * Compares content and order, not the arrays themselves. The length check comes first, so each
 * index exists in both lists.
 */
function areSame(guides: readonly SnapGuide[], drawn: readonly SnapGuide[]): boolean {
  return (
    guides.length === drawn.length &&
    guides.every(({ position, type }, at) => position === drawn[at]!.position && type === drawn[at]!.type)
  );
}
