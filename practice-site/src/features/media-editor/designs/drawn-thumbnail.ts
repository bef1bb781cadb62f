import type {
  DrawingLayer,
  EditorData,
  ImageLayer,
  StoredLayer,
  TextLayer,
} from '@velmora/core/media-editor/image-editor/layer';
import { storageToLayer } from '@velmora/core/media-editor/image-editor/stored-layer';
import type { Site } from '../../../kit/site';
import { storedFileIdOf } from '../../../shared/live-body/body-files';

const MOST_PHOTO_BYTES = 400_000;

/** A rough picture of a design for the list, as the data URL of an SVG. It leaves out turns and borders. */
export function drawnThumbnail(site: Site, { canvas, layers }: EditorData): string {
  const shapes = layers.map((stored) => shapeOf(site, storageToLayer(stored as StoredLayer, canvas)));
  const { width, height } = canvas;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}"><rect width="100%" height="100%" fill="#fff"/>${shapes.join('')}</svg>`;
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;
}

function shapeOf(site: Site, layer: ReturnType<typeof storageToLayer>): string {
  if (!layer.isVisible) return '';
  const shape = layer.type === 'UNKNOWN' ? '' : SHAPES[layer.type](site, layer as never);
  return `<g opacity="${layer.opacity}">${shape}</g>`;
}

const SHAPES = {
  IMAGE(site: Site, { src, x, y, width, height, scale }: ImageLayer): string {
    const [left, top] = [x + (width * (1 - scale)) / 2, y + (height * (1 - scale)) / 2];
    const place = `x="${left}" y="${top}" width="${width * scale}" height="${height * scale}"`;
    return `<image ${place} preserveAspectRatio="none" href="${photoData(site, src)}"/>`;
  },
  TEXT(_site: Site, { x, y, content, defaultFontSize }: TextLayer): string {
    const size = Number(/font-size:\s*([\d.]+)px/.exec(content)?.[1] ?? defaultFontSize);
    const colour = /[^-]color:\s*(#[\da-f]{3,8})/i.exec(content)?.[1] ?? '#000';
    // An SVG does not know `&nbsp;`. The other entities that the editor writes mean the same there.
    const words = content.replace(/<[^>]*>/g, '').replace(/&nbsp;/g, ' ');
    return `<text x="${x}" y="${y + size}" font-size="${size}" fill="${colour}">${words}</text>`;
  },
  DRAWING(_site: Site, { x, y, lines }: DrawingLayer): string {
    const strokes = lines.map(({ points, width, colour, isEraser }) => {
      const stroke = isEraser ? '#fff' : colour.replace(/[^#\w(),.% ]/g, '');
      return `<polyline points="${points.join(' ')}" fill="none" stroke="${stroke}" stroke-width="${width}"/>`;
    });
    return `<g transform="translate(${x} ${y})" stroke-linecap="round">${strokes.join('')}</g>`;
  },
};

/** An SVG in a picture element may load nothing, so it holds the photo itself. */
function photoData({ files }: Site, src: string): string {
  const id = storedFileIdOf(src);
  const bytes = id ? files.bytes(id) : undefined;
  if (!bytes || bytes.length > MOST_PHOTO_BYTES) return '';
  return `data:${files.get(id!)!.type};base64,${Buffer.from(bytes).toString('base64')}`;
}
