/*
 * Mounts the image editor's stage on generated layers and measures what one step of drawing, of
 * resizing the canvas and of dragging a layer costs. `open` fills the store that the whole module
 * shares and waits for the pictures, so it must come first. The other functions call the store's
 * actions directly, without pointer events, and leave the redrawing and timing of each step to
 * `costOf`.
 */
import '@velmora/ui/theme.css';
import { EditorContext } from '@velmora/app-media-editor/image-editor/editor-context';
import { StageCanvas } from '@velmora/app-media-editor/image-editor/stage/stage-canvas';
import { stagePicturesOf } from '@velmora/app-media-editor/image-editor/stage/stage-pictures';
import type { DrawingLine, Layer } from '@velmora/core/media-editor/image-editor/layer';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { CannedSite } from '@velmora/test-kit/examples/canned-site';
import { drawingLayer, pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import Konva from 'konva';
import { createRoot } from 'react-dom/client';
import { frames } from '../frames';

export type EditorPage = typeof editorPage;

const CANVAS = { width: 2000, height: 1500 };
const STROKE_POINTS = 60;
/**
 * Strokes and layers draw from this one generator, and `open` makes the strokes first. Another
 * number of strokes therefore also changes where the layers lie.
 */
const random = seededNumbers(1);

/** Coloured squares, which take as long to scale as a photo. */
function photoOf(width: number, height: number): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d')!;
  for (let square = 0; square < 200; square += 1) {
    pen.fillStyle = `hsl(${random(360)} 60% 50%)`;
    pen.fillRect(random(width), random(height), width / 6, height / 6);
  }
  return canvas.toDataURL('image/jpeg');
}

function strokeOf(at: number): DrawingLine {
  // `way` is the direction in radians. Each point turns it by about half a radian at most and goes
  // 10 pixels on, so the line bends gently. Nothing keeps it inside the canvas.
  let [x, y, way] = [random(CANVAS.width), random(CANVAS.height), random(6)];
  const points = Array.from({ length: STROKE_POINTS }, () => {
    way += (random(100) - 50) / 100;
    x += Math.cos(way) * 10;
    y += Math.sin(way) * 10;
    return [x, y];
  });
  // Strokes 9, 19, 29 and so on erase, so a drawing needs at least ten strokes to contain an
  // eraser.
  const isEraser = at % 10 === 9;
  return {
    points: points.flat(),
    width: isEraser ? 10 : 50,
    colour: `#${100_000 + random(800_000)}`,
    isEraser,
  };
}

/** A photo that fills the canvas, then texts and small pictures. The top one is dragged. */
function layersOf(count: number): Layer[] {
  const [photo, small] = [photoOf(4000, 3000), photoOf(800, 600)];
  // The photo and the dragged picture take two of the `count` places: 10 gives 8 others. The
  // drawing that `open` adds on top is not counted.
  const others = Array.from({ length: count - 2 }, (_, at) => {
    // Every third layer is turned by 12 degrees, and odd ones are pictures: layer 3 is a turned
    // picture, layer 4 an upright text.
    const place = { id: `${at}`, x: random(1600), y: random(1200), rotation: at % 3 ? 0 : 12 };
    const content = `<p><span style="font-size: 50px">文字圖層 ${at} text</span></p>`;
    return at % 2
      ? pictureLayer({ src: small, width: 333, height: 250, ...place })
      : textLayer({ content, ...place });
  });
  return [
    pictureLayer({ id: 'photo', src: photo, x: 0, y: 0, ...CANVAS }),
    ...others,
    pictureLayer({ id: 'dragged', src: small, x: 50, y: 50, width: 333, height: 250 }),
  ];
}

const store = createImageEditorStore();
const editor = { store, persistence: null, history: null, editFiles: null };

/** Returns the milliseconds that a step takes on average. Reading a pixel makes the browser paint within the measured time. */
async function costOf(count: number, act: (at: number) => void): Promise<number> {
  let cost = 0;
  for (let at = 0; at < count; at += 1) {
    const begun = performance.now();
    act(at);
    // Konva normally puts off a redraw until the next animation frame, which would fall outside
    // the measured time. Drawing each layer here keeps that work inside it.
    for (const layer of Konva.stages[0]!.getLayers()) {
      layer.draw();
      layer.getContext().getImageData(0, 0, 1, 1);
    }
    cost += performance.now() - begun;
    // The wait comes after the clock is read, so it adds nothing to the cost.
    await frames(1);
  }
  return cost / count;
}

const editorPage = {
  async open(layers: number, strokes: number) {
    const lines = Array.from({ length: strokes }, (_, at) => strokeOf(at));
    store.setState({
      canvasSize: CANVAS,
      canvasZoom: 55,
      layers: [...layersOf(layers), drawingLayer([], { id: 'drawing', lines })],
    });
    createRoot(document.getElementById('editor')!).render(
      <CannedSite answers={{}}>
        <EditorContext value={editor}>
          <StageCanvas />
        </EditorContext>
      </CannedSite>,
    );
    await frames(5);
    const pictures = store.getState().layers.flatMap((layer) => (layer.type === 'IMAGE' ? [layer.src] : []));
    // Loading has to be over before `open` returns, or it would disturb the first measured steps.
    await Promise.all(pictures.map(stagePicturesOf(store)!.whenLoaded));
    await frames(5);
  },
  /** Microseconds for each point of a stroke. */
  async pen(count: number) {
    store.setState({ toolMode: 'DRAWING', selectedLayerId: 'drawing' });
    store.getState().startStroke({ x: 100, y: 100 });
    // The remainder keeps y between 100 and 1299 while x grows by 25: step 9 goes to x 325, y 133.
    // From step 77 on, x lies beyond the canvas's width of 2000.
    const cost = await costOf(count, (at) =>
      store.getState().extendStroke({ x: 100 + 25 * at, y: 100 + ((at * 137) % 1200) }),
    );
    store.getState().endStroke();
    return 1000 * cost;
  },
  /** Microseconds for each step of the canvas's left handle, which moves every point of a drawing. */
  async resize(count: number) {
    const resize = store.getState().startCanvasResize('w', () => null);
    const cost = await costOf(count, (at) => resize.move(-3 * at, 0, true));
    // Going back to zero before the end lets the next measurement begin with the same canvas size.
    resize.move(0, 0, true);
    resize.end();
    return 1000 * cost;
  },
  /** Microseconds for each step. */
  async drag(count: number) {
    store.setState({ toolMode: 'SELECT', selectedLayerId: 'dragged' });
    const drag = store.getState().startLayerDrag('dragged', () => null)!;
    const cost = await costOf(count, (at) => drag.move(7 * at, 5 * at, true));
    // As in `resize`, the layer returns to its starting place before the drag ends.
    drag.move(0, 0, true);
    drag.end();
    return 1000 * cost;
  },
};
Object.assign(globalThis, { editorPage });
