import { viewportScaleOf } from './canvas-size';
import type { Axis, Bounds, Point, Size } from './geometry';
import type { Layer, SnapGuide, TextBoxOf } from './layer';
import { layerBounds } from './layer-box';
import type { SnapTargets } from './scale-snap';

export interface SnapGuides {
  guidesX: readonly SnapGuide[];
  guidesY: readonly SnapGuide[];
}

export const NO_GUIDES: SnapGuides = { guidesX: [], guidesY: [] };

const SNAP_DISTANCE_PX = 6;
const DRAG_DISTANCE_PX = 4;

/**
 * The distance at which something snaps, in canvas units. It is the same on the screen at every zoom. Null if nothing
 * snaps. A rotated layer never does, because its sides are hardly ever vertical and horizontal.
 */
export function stepSnapDistance(zoom: number, disableSnap: boolean, rotation = 0): number | null {
  return disableSnap || rotation !== 0 ? null : SNAP_DISTANCE_PX / viewportScaleOf(zoom);
}

/** The distance that the pointer must move before it counts as a drag. */
export function dragDistanceOf(zoom: number): number {
  return DRAG_DISTANCE_PX / viewportScaleOf(zoom);
}

/** The edges and the centre of the canvas. */
export function canvasTargets({ width, height }: Size): SnapTargets {
  return { x: [0, width / 2, width], y: [0, height / 2, height] };
}

export function guideTypeOf(target: number, canvasSize: Size): SnapGuide['type'] {
  const { x, y } = canvasTargets(canvasSize);
  return x.includes(target) || y.includes(target) ? 'canvas' : 'layer';
}

export function guideAt(axis: Axis, guide: SnapGuide): SnapGuides {
  return axis === 'x' ? { guidesX: [guide], guidesY: [] } : { guidesX: [], guidesY: [guide] };
}

/** The positions to which a resized layer can snap: those of the canvas and of all other visible layers. */
export function snapTargets(
  layerId: string,
  layers: readonly Layer[],
  textBox: TextBoxOf,
  canvasSize: Size,
): SnapTargets {
  const canvas = canvasTargets(canvasSize);
  const others = otherBounds(layerId, layers, textBox);
  return {
    x: [...canvas.x, ...others.flatMap(({ left, right, centerX }) => [left, right, centerX])],
    y: [...canvas.y, ...others.flatMap(({ top, bottom, centerY }) => [top, bottom, centerY])],
  };
}

/** The position to which a moved edge snaps. */
export function resizeSnap(
  edge: number,
  targets: readonly number[],
  canvasSize: Size,
  snapDistance: number | null,
): Snap | null {
  if (snapDistance === null) return null;
  return nearestSnap(
    targets.map((target) => [edge, target, guideTypeOf(target, canvasSize)]),
    snapDistance,
  );
}

export interface SnappedPosition extends SnapGuides, Point {}

/** The position of a dragged layer. It snaps to the sides and centres of the canvas and the other layers. */
export function snappedPosition(
  x: number,
  y: number,
  layer: Layer,
  layers: readonly Layer[],
  textBox: TextBoxOf,
  canvasSize: Size,
  snapDistance: number | null,
): SnappedPosition {
  const bounds = snapDistance === null ? null : layerBounds({ ...layer, x, y }, textBox);
  if (snapDistance === null || !bounds) return { x, y, ...NO_GUIDES };

  const others = otherBounds(layer.id, layers, textBox);
  const across = nearestSnap(alignments(sidesX(bounds), others.map(sidesX), canvasSize.width), snapDistance);
  const down = nearestSnap(alignments(sidesY(bounds), others.map(sidesY), canvasSize.height), snapDistance);
  return {
    x: x + (across?.delta ?? 0),
    y: y + (down?.delta ?? 0),
    guidesX: across ? [across.guide] : [],
    guidesY: down ? [down.guide] : [],
  };
}

export interface Snap {
  delta: number;
  guide: SnapGuide;
}

type Candidate = readonly [value: number, target: number, type: SnapGuide['type']];

/** If two are equally near, the first one is used. */
function nearestSnap(candidates: readonly Candidate[], distance: number): Snap | null {
  let nearest: Snap | null = null;
  for (const [value, position, type] of candidates) {
    const delta = position - value;
    if (Math.abs(delta) >= (nearest ? Math.abs(nearest.delta) : distance)) continue;
    nearest = { delta, guide: { position, type } };
  }
  return nearest;
}

interface Sides {
  near: number;
  far: number;
  middle: number;
}

const sidesX = ({ left, right, centerX }: Bounds): Sides => ({ near: left, far: right, middle: centerX });
const sidesY = ({ top, bottom, centerY }: Bounds): Sides => ({ near: top, far: bottom, middle: centerY });

function alignments(moved: Sides, others: readonly Sides[], canvasLength: number): Candidate[] {
  return [
    [moved.near, 0, 'canvas'],
    [moved.far, canvasLength, 'canvas'],
    [moved.middle, canvasLength / 2, 'canvas'],
    ...others.flatMap((other): Candidate[] => [
      [moved.near, other.near, 'layer'],
      [moved.far, other.far, 'layer'],
      [moved.near, other.far, 'layer'],
      [moved.far, other.near, 'layer'],
      [moved.middle, other.middle, 'layer'],
    ]),
  ];
}

function otherBounds(layerId: string, layers: readonly Layer[], textBox: TextBoxOf): Bounds[] {
  return layers
    .filter(({ id, isVisible }) => id !== layerId && isVisible)
    .flatMap((layer) => layerBounds(layer, textBox) ?? []);
}
