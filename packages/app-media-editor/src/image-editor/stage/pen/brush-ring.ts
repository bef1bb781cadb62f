import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import { clientPointOf } from '../pointer-session';
import type { ScenePart } from '../scene-parts';
import { penPlaceOf } from './pen-place';

const RING_LINE_PX = 2;

/** Shows the width of the pen as a circle around the mouse, wherever the pen can draw. */
export const createBrushRing: ScenePart = ({ konva, stage, store, marksScene, geometry }) => {
  const ring = new konva.Circle({ name: 'brush-ring', listening: false, visible: false });
  marksScene.add(ring);
  /** The position of the mouse in the window while it is where the pen can draw. It is followed in every mode. */
  let mouse: Point | null = null;
  let eraserColour = '';

  const draw = () => {
    const { toolMode, isEraser, brushSize, eraserSize, brushColour } = store.getState();
    if (toolMode !== 'DRAWING' || !mouse) return void ring.visible(false);
    if (!ring.visible()) eraserColour = eraserRingColourOf(stage.container());
    // A width in canvas units would be too thin if the canvas is shown small.
    const line = RING_LINE_PX * Math.max(1, 1 / geometry.viewport().scale);
    const width = Math.max(2 * line, isEraser ? eraserSize : brushSize);
    ring.setAttrs({
      ...geometry.toCanvas(mouse),
      // The outline is inside of the pen's width.
      radius: (width - line) / 2,
      strokeWidth: line,
      stroke: isEraser ? eraserColour : brushColour,
      // Without this, a white pen would have neither a visible circle nor a cursor on a white canvas.
      shadowColor: !isEraser && isLight(brushColour) ? '#000000' : '#ffffff',
      shadowBlur: line,
      visible: true,
    });
  };

  stage.on('pointermove.brush-ring', (event) => {
    if (event.evt.pointerType !== 'mouse') return;
    mouse = penPlaceOf({ store, geometry }, event).under === 'outside' ? null : clientPointOf(event.evt);
    draw();
  });
  stage.on('pointerleave.brush-ring', ({ target, evt }) => {
    if (target !== stage || evt.pointerType !== 'mouse') return;
    mouse = null;
    draw();
  });
  const stops = [store.subscribe(draw), geometry.subscribe(draw)];
  return {
    stop() {
      for (const stop of stops) stop();
      stage.off('.brush-ring');
      ring.destroy();
    },
  };
};

function eraserRingColourOf(container: HTMLElement): string {
  return getComputedStyle(container).getPropertyValue('--color-gray-500');
}

/** `colour` is a hash sign and six hexadecimal digits. */
function isLight(colour: string): boolean {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16));
  return 0.3 * red! + 0.6 * green! + 0.1 * blue! > 128;
}
