/*
 * Shows a text layer as a group of two nodes, a shape that paints the words and a rectangle that
 * receives the pointer. Both take their size from the shared layouts in `textBoxes`, which also
 * supply the lines to paint. While a layer is being typed, its words are hidden and its rectangle
 * ignores the pointer. `watch` reports the layers whose nodes no longer match, either because all
 * layouts changed or because another layer is typed.
 */
import { isCorner } from '@velmora/core/media-editor/image-editor/geometry';
import type { TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import type { TypedLayerId } from '@velmora/hooks/media-editor/image-editor/typed-layer-id';
import type Konva from 'konva';
import type { LayerKind } from '../layer-kind';
import { createDrawnNodes } from '../layer-kinds/drawn-nodes';
import type { StageLibrary } from '../stage-library';
import { fontOf, type PlacedRun, type TextLayout } from './rich-text-layout';
import type { TextBoxes } from './text-boxes';
import { writeFont } from './text-measurer';

interface Drawn {
  layer: TextLayer;
  words: Konva.Shape;
  pressArea: Konva.Rect;
}

/** The name of the shape that draws the text of a layer. */
const WORDS_NAME = 'text-words';

export function textKind(
  konva: StageLibrary,
  textBoxes: TextBoxes,
  typedLayerId: TypedLayerId,
): LayerKind<TextLayer> {
  const nodes = createDrawnNodes<Drawn>();

  function draw(drawn: Drawn, layer: TextLayer): void {
    // `sceneFunc` reads this field whenever it paints, so it has to hold the newest layer.
    drawn.layer = layer;
    const { width, height } = textBoxes.layoutOf(layer);
    const isTyped = typedLayerId() === layer.id;
    drawn.words.setAttrs({ width, height, visible: !isTyped });
    drawn.pressArea.setAttrs({ width, height, listening: !isTyped });
  }

  return {
    cursor: 'pointer',
    make(layer) {
      const words = new konva.Shape({
        name: WORDS_NAME,
        listening: false,
        // `drawn` is declared further down, which works because this function first runs when the
        // stage paints. `_context` is the browser's own context inside Konva's wrapper.
        sceneFunc: ({ _context: pen }) => drawWords(pen, textBoxes.layoutOf(drawn.layer), drawn.layer),
      });
      // Konva counts a transparent fill as a fill, so the whole box can be hit, including the gaps
      // between letters.
      const pressArea = new konva.Rect({ fill: 'transparent' });
      const drawn: Drawn = { layer, words, pressArea };
      draw(drawn, layer);
      return nodes.add(new konva.Group().add(words, pressArea), drawn);
    },
    redraw(node, layer) {
      const drawn = nodes.get(node);
      if (drawn) draw(drawn, layer);
    },
    settled: textBoxes.settled,
    // Only corners scale a text; for the other handles there is no gesture.
    startHandle: (store, layerId, handle, _pointer, client) =>
      isCorner(handle) ? store.getState().startTextScale(layerId, handle, client, textBoxes.layoutOf) : null,
    watch(onStale) {
      const stopBoxes = textBoxes.subscribe(() => nodes.layers().forEach(({ id }) => onStale(id)));
      let typed = typedLayerId();
      const stopTyping = typedLayerId.subscribe(() => {
        // Both layers change their visibility. Going from `a` to `b` reports `a`, whose words
        // return, and `b`, whose words disappear. Going from null to `a` reports only `a`.
        const changed = [typed, typedLayerId()];
        typed = typedLayerId();
        for (const id of changed) if (id !== null) onStale(id);
      });
      return () => {
        stopBoxes();
        stopTyping();
      };
    },
  };
}

/** How far the lines are from the baseline, as a share of the font size. */
const UNDERLINE_BELOW = 0.1;
const STRIKE_ABOVE = 0.3;
/** The thickness of a line is the font size divided by this number. */
const FONT_SIZE_PER_LINE = 15;
const MIN_LINE_WIDTH = 1;

function drawWords(pen: CanvasRenderingContext2D, { lines }: TextLayout, { defaultColor }: TextLayer): void {
  // The layout gives the left end of each run and the baseline of its line, so the pen must
  // measure from the same points.
  pen.textAlign = 'left';
  pen.textBaseline = 'alphabetic';
  for (const { baseline, runs } of lines) {
    for (const run of runs) {
      writeFont(pen, fontOf(run));
      // A canvas ignores an invalid colour, so the default is set first.
      pen.fillStyle = defaultColor;
      pen.fillStyle = run.color;
      pen.fillText(run.text, run.x, baseline);
      if (run.underline) drawLine(pen, run, baseline + UNDERLINE_BELOW * run.fontSize);
      if (run.strike) drawLine(pen, run, baseline - STRIKE_ABOVE * run.fontSize);
    }
  }
}

/** Draws a line in the colour of the text. `y` is the middle of the line. */
function drawLine(pen: CanvasRenderingContext2D, { x, width, fontSize }: PlacedRun, y: number): void {
  // At a font size of 30 the line is 2 thick, and an underline centred 3 below the baseline covers
  // 2 to 4. At 12 the result of 0.8 is raised to 1.
  const thickness = Math.max(MIN_LINE_WIDTH, fontSize / FONT_SIZE_PER_LINE);
  pen.fillRect(x, y - thickness / 2, width, thickness);
}
