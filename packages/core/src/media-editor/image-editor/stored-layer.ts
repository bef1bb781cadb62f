import * as v from 'valibot';
import { lenientOptional } from '../../http/endpoint';
import { NEW_CANVAS } from './canvas-size';
import { drawingContentBounds } from './drawing';
import { clamp, type Size } from './geometry';
import type {
  BorderStyle,
  EditorData,
  Layer,
  LayerFields,
  StoredLayer,
  TextAlign,
  UnknownLayer,
} from './layer';
import { TEXT_DEFAULTS } from './text-layer';
import { FONT_SIZES, safeTextHtml } from './text-runs';

export function newLayerId(): string {
  return crypto.randomUUID();
}

/** Much larger than any real canvas. A browser could not show a larger one. */
const MOST_CANVAS_SIDE = 100_000;
const MOST_LAYERS = 2000;

const canvasSide = v.fallback(
  v.pipe(
    v.number(),
    v.minValue(1),
    v.transform((side) => clamp(1, Math.round(side), MOST_CANVAS_SIDE)),
  ),
  NEW_CANVAS.width,
);

/** The canvas of a design from the site. All data of its layers is kept, so that a save loses nothing. */
export const editorDataShape = v.object({
  canvas: v.fallback(v.object({ width: canvasSide, height: canvasSide }), NEW_CANVAS),
  layers: v.pipe(
    v.array(
      v.looseObject({
        id: v.fallback(v.pipe(v.string(), v.nonEmpty()), newLayerId),
        type: v.fallback(v.string(), ''),
      }),
    ),
    v.maxLength(MOST_LAYERS),
  ),
}) satisfies v.GenericSchema<unknown, EditorData>;

/** The stored form of a layer, without values that the editor calculates again when it is loaded. */
export function layerToStorage(layer: Layer): StoredLayer {
  switch (layer.type) {
    case 'IMAGE':
      return layer;
    case 'TEXT': {
      const { stored, content, defaultFontSize } = layer;
      return {
        ...withoutFields(layer, ['defaultFontSize', 'defaultFontFamily', 'defaultColor', 'stored']),
        ...(stored?.shown === content && { content: stored.content }),
        // The line height depends on this size. Without it, a text that was made smaller would have too much space
        // between its lines after it is loaded.
        ...(defaultFontSize !== TEXT_DEFAULTS.defaultFontSize && { scaledDefaultSize: defaultFontSize }),
      };
    }
    case 'DRAWING':
      return withoutFields(layer, ['contentBounds']);
    case 'UNKNOWN':
      return storedUnknown(layer);
  }
}

/** Converts a stored layer for the editor. A layer that cannot be read keeps its place, but is not shown. */
export function storageToLayer(storage: StoredLayer, canvasSize: Size): Layer {
  const read = v.safeParse(knownLayerShape, storage);
  if (!read.success) return unknownLayer(storage);
  const layer = read.output;
  switch (layer.type) {
    case 'IMAGE':
      return layer;
    case 'TEXT': {
      const { scaledDefaultSize = TEXT_DEFAULTS.defaultFontSize, content, ...text } = layer;
      const shown = safeTextHtml(content);
      return {
        ...text,
        ...TEXT_DEFAULTS,
        defaultFontSize: scaledDefaultSize,
        content: shown,
        ...(shown !== content && { stored: { content, shown } }),
      };
    }
    case 'DRAWING':
      return { ...layer, contentBounds: drawingContentBounds(layer, canvasSize) };
  }
}

export function layersOfStored({ layers }: EditorData, canvasSize: Size): readonly Layer[] {
  const usedIds = new Set<string>();
  return layers.map((stored) => {
    const layer = storageToLayer(stored, canvasSize);
    // Two layers with the same id would be dragged, hidden and removed together.
    const own = usedIds.has(layer.id) ? { ...layer, id: newLayerId() } : layer;
    usedIds.add(own.id);
    return own;
  });
}

/** Much larger than any canvas, but small enough to calculate with decimals. */
const MOST_COORDINATE = 1_000_000;
const coordinate = v.pipe(v.number(), v.minValue(-MOST_COORDINATE), v.maxValue(MOST_COORDINATE));
const length = v.pipe(coordinate, v.gtValue(0));

const layerEntries = {
  id: v.string(),
  x: coordinate,
  y: coordinate,
  rotation: v.fallback(coordinate, 0),
  scale: v.fallback(length, 1),
  isVisible: v.fallback(v.boolean(), true),
  opacity: v.fallback(v.pipe(v.number(), v.minValue(0), v.maxValue(1)), 1),
  isLocked: v.fallback(v.boolean(), false),
};

/** A text that is one of a few. Any other text is accepted too, because a newer build may have stored it. */
const openPicklist = <Known extends string>() => v.custom<Known>((value) => typeof value === 'string');

const boxShape = v.object({ x: coordinate, y: coordinate, width: length, height: length });

const pictureSourceEntries = {
  src: v.string(),
  originalSrc: lenientOptional(v.string()),
  originalWidth: lenientOptional(length),
  originalHeight: lenientOptional(length),
  cropRect: lenientOptional(boxShape),
};

const imageLayerShape = v.looseObject({
  ...layerEntries,
  ...pictureSourceEntries,
  type: v.literal('IMAGE'),
  width: length,
  height: length,
  preFill: lenientOptional(v.looseObject(pictureSourceEntries)),
  borderWidth: lenientOptional(coordinate),
  borderStyle: lenientOptional(openPicklist<BorderStyle>()),
  borderColor: lenientOptional(v.string()),
  borderRadius: lenientOptional(coordinate),
});

/** The longest HTML of a text layer. A longer text could be saved, but not loaded again. */
export const MOST_TEXT = 200_000;

const textLayerShape = v.looseObject({
  ...layerEntries,
  type: v.literal('TEXT'),
  content: v.pipe(v.string(), v.maxLength(MOST_TEXT)),
  textAlign: v.fallback(openPicklist<TextAlign>(), 'left'),
  scaledDefaultSize: lenientOptional(
    v.pipe(v.number(), v.minValue(FONT_SIZES.min), v.maxValue(FONT_SIZES.max)),
  ),
});

const MOST_COORDINATES = 4_000_000;

/** A drawing may have hundreds of thousands of coordinates, so they are checked in a loop instead of by a schema. */
const coordinates = v.custom<readonly number[]>(
  (points) =>
    Array.isArray(points) &&
    points.every((value) => typeof value === 'number' && Math.abs(value) <= MOST_COORDINATE),
);

const drawingLayerShape = v.looseObject({
  ...layerEntries,
  type: v.literal('DRAWING'),
  lines: v.pipe(
    v.array(
      v.looseObject({
        points: coordinates,
        width: length,
        colour: v.string(),
        isEraser: v.fallback(v.boolean(), false),
      }),
    ),
    v.check((lines) => lines.reduce((sum, { points }) => sum + points.length, 0) <= MOST_COORDINATES),
  ),
});

const knownLayerShape = v.variant('type', [imageLayerShape, textLayerShape, drawingLayerShape]);

const unknownFieldsShape = v.object({
  ...layerEntries,
  id: v.fallback(v.string(), newLayerId),
  x: v.fallback(coordinate, 0),
  y: v.fallback(coordinate, 0),
});

function readFields(stored: StoredLayer): LayerFields {
  return v.parse(unknownFieldsShape, stored);
}

function unknownLayer(stored: StoredLayer): UnknownLayer {
  return { ...readFields(stored), type: 'UNKNOWN', stored };
}

/** The stored layer with the changes that were made here, such as its lock. */
function storedUnknown({ stored, ...layer }: UnknownLayer): StoredLayer {
  const storedFields = Object.entries(readFields(stored)) as [keyof LayerFields, unknown][];
  const changed = storedFields.flatMap(([name, value]) =>
    layer[name] === value ? [] : [[name, layer[name]]],
  );
  return { ...stored, ...Object.fromEntries(changed) };
}

function withoutFields<Fields extends object, Name extends keyof Fields>(
  record: Fields,
  names: readonly Name[],
): Omit<Fields, Name> {
  const copy = { ...record };
  for (const name of names) delete copy[name];
  return copy;
}
