/*
 * Draws a picture layer as a group of three children: the clipped picture, its border, and a
 * transparent rectangle that takes the presses. `make` and `redraw` both go through `draw`, which
 * sets all attributes from the layer, so a redraw needs no knowledge of what changed. Pictures
 * load outside of this code. When one is ready or has failed, `watch` reports the layers that use
 * it, and their redraw then picks up the result.
 */
import type { Box, Size } from '@velmora/core/media-editor/image-editor/geometry';
import { pictureBoxIn, pictureSourceOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import { borderDashOf, shownBorderOf } from '@velmora/core/media-editor/image-editor/picture-border';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import type Konva from 'konva';
import type { LayerKind } from '../layer-kind';
import type { PictureSources } from '../picture-sources';
import type { StageLibrary } from '../stage-library';
import { drawSmoothly } from './draw-smoothly';
import { createDrawnNodes } from './drawn-nodes';

interface Drawn {
  layer: ImageLayer;
  /** Clips the picture to the area inside of the border. */
  cut: Konva.Group;
  picture: Konva.Image;
  border: Konva.Rect;
  /**
   * The only child that listens. It covers the whole layer, so a press also counts where the
   * picture is transparent or not loaded yet.
   */
  pressArea: Konva.Rect;
}

export function pictureKind(konva: StageLibrary, pictureSources: PictureSources): LayerKind<ImageLayer> {
  const nodes = createDrawnNodes<Drawn>();

  function draw(drawn: Drawn, layer: ImageLayer): void {
    drawn.layer = layer;
    const { cut, picture, border, pressArea } = drawn;
    const { style, color, radius, ...shown } = shownBorderOf(layer);
    const borderWidth = Math.max(shown.width, 0);

    // The content starts inside the border, while the border's own path runs along the middle of
    // its line. For a width of 200 and a border of 6, the content is 188 wide from x = 6. The path
    // is 194 wide from x = 3, so the line covers 0 to 6.
    const content = insetBoxOf(layer, borderWidth, radius);
    cut.setAttrs({ x: content.x, y: content.y, clipFunc: roundedClip(content) });
    const source = pictureSourceOf(layer);
    const image = pictureSources.get(source);
    const own = image && { width: image.naturalWidth, height: image.naturalHeight };
    // Until a new picture has loaded, the layer keeps showing the previous one.
    if (image || pictureSources.hasFailed(source)) {
      // After a failure there is no image, and this clears the previous one.
      picture.setAttrs({
        image: image ?? undefined,
        ...pictureBoxIn(pictureAreaOf(layer, content, own), source, own),
      });
    }

    const { dash, cap } = borderDashOf(style, borderWidth);
    border.setAttrs({
      ...insetBoxOf(layer, borderWidth / 2, radius),
      visible: borderWidth > 0,
      stroke: color,
      strokeWidth: borderWidth,
      dash: [...dash],
      lineCap: cap,
    });
    pressArea.setAttrs({ width: layer.width, height: layer.height });
  }

  return {
    cursor: 'move',
    make(layer) {
      const picture = new konva.Image({ image: undefined, sceneFunc: drawSmoothly });
      const cut = new konva.Group({ listening: false }).add(picture);
      const border = new konva.Rect({ listening: false });
      const pressArea = new konva.Rect({ fill: 'transparent' });
      const drawn: Drawn = { layer, cut, picture, border, pressArea };
      draw(drawn, layer);
      return nodes.add(new konva.Group().add(cut, border, pressArea), drawn);
    },
    redraw(node, layer) {
      const drawn = nodes.get(node);
      if (drawn) draw(drawn, layer);
    },
    // A failure counts as settled too, so one missing picture does not make the wait for the scene
    // reject.
    settled: (layer) =>
      pictureSources.whenLoaded(pictureSourceOf(layer)).then(
        () => {},
        () => {},
      ),
    startHandle: (store, layerId, handle, pointer, client, textBox) =>
      store.getState().startResize(layerId, handle, pointer, client, textBox),
    watch: (onStale) =>
      pictureSources.subscribe((address) => {
        // Several layers can show the same address. The list is a copy, so `onStale` may redraw or
        // remove nodes during the loop.
        for (const layer of nodes.layers()) if (pictureSourceOf(layer) === address) onStale(layer.id);
      }),
  };
}

interface RoundedBox extends Box {
  cornerRadius: number;
}

/** Returns the layer's own rectangle, reduced by `inset` on every side. */
function insetBoxOf({ width, height }: Size, inset: number, radius: number): RoundedBox {
  return {
    x: inset,
    y: inset,
    width: Math.max(width - 2 * inset, 0),
    height: Math.max(height - 2 * inset, 0),
    cornerRadius: Math.max(radius - inset, 0),
  };
}

const roundedClip =
  ({ width, height, cornerRadius }: RoundedBox) =>
  (context: Konva.Context) =>
    context.roundRect(0, 0, width, height, cornerRadius);

/**
 * Returns the area that the whole picture would fill, measured from the corner of the content. A cropped layer shows
 * only a part of it.
 */
function pictureAreaOf(
  { cropRect, originalWidth, originalHeight }: ImageLayer,
  content: Size,
  own: Size | null,
): Box {
  if (!cropRect) return { x: 0, y: 0, width: content.width, height: content.height };
  // With a crop from x = 100 in an original 400 wide, the area starts at -100 and is 400 wide, so
  // the clip begins at the crop's left edge.
  return {
    x: -cropRect.x,
    y: -cropRect.y,
    width: originalWidth ?? own?.width ?? 0,
    height: originalHeight ?? own?.height ?? 0,
  };
}
