/*
 * Draws a frame and handles around the selected layer and passes drags of a handle to the kind of
 * that layer. `follow` runs on changes of the store and of the text boxes, and either draws the
 * marks or removes them. `marks` holds what is drawn at the moment, for one layer at most. Its
 * nodes are kept while the same layer stays selected, so a drag and a colour transition survive
 * the redraws that they cause or meet.
 */
import type { Box } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { layerBoxOf } from '@velmora/core/media-editor/image-editor/layer-box';
import {
  frameShownOf,
  handleBoxOf,
  type HandleSizes,
  handleSizesOf,
  handlesOf,
  marksScaleOf,
  type WantedHandle,
} from '@velmora/core/media-editor/image-editor/marks';
import { selectedLayerOf } from '@velmora/hooks/media-editor/image-editor/layer-changes';
import type Konva from 'konva';
import { layerGroupPlaceOf } from '../layer-group';
import { clientPointOf, isMainPress } from '../pointer-session';
import type { ScenePart } from '../scene-parts';
import { createStageCursor } from '../stage-cursor';
import { createPointedHandle } from './pointed-handle';
import { isSnapOffKeyHeld } from './track-client-drag';

const FILL_SECONDS = 0.15;

/** A handle can also be grabbed by a press beside it. For that, its outline counts as this many times wider. */
const REACH = 4;

interface DrawnHandle {
  /**
   * Replaced at each draw. The listeners read it through the handle, so they use the present
   * cursor and not the one from when the node was made.
   */
  wanted: WantedHandle;
  node: Konva.Rect;
  /** The running transition of its fill colour. */
  filling: Konva.Tween | null;
}

interface DrawnMarks {
  layer: Layer;
  group: Konva.Group;
  frame: Konva.Rect;
  handles: Map<string, DrawnHandle>;
}

/** The frame and the handles of the selected layer. Their group has the same position as that of the layer. */
export const createLayerMarks: ScenePart = (env, kinds) => {
  const { konva, store, marksScene, markColours, pointerSession, geometry, textBox, textBoxes } = env;
  // Added while it is still empty, so that it keeps its place in the stacking order.
  const holder = new konva.Group();
  marksScene.add(holder);
  const cursor = createStageCursor(marksScene, store);
  const pointed = createPointedHandle(cursor);
  let marks: DrawnMarks | null = null;

  // Leaves the handle first, because a destroyed node gets no `mouseleave`. The transition must
  // end as well, or it would go on changing a node that is gone.
  const removeHandle = ({ node, filling }: DrawnHandle) => {
    pointed.leave(node);
    filling?.destroy();
    node.destroy();
  };
  const removeMarks = () => {
    marks?.handles.forEach(removeHandle);
    marks?.group.destroy();
    marks = null;
  };

  const fill = (handle: DrawnHandle, colour: string) => {
    // Two transitions must not work on the same colour. The new one starts from the colour reached
    // so far, so a quick pass of the pointer causes no jump.
    handle.filling?.destroy();
    handle.filling = new konva.Tween({
      node: handle.node,
      fill: colour,
      duration: FILL_SECONDS,
      easing: konva.Easings.EaseInOut,
    });
    handle.filling.play();
  };

  const press = ({ wanted }: DrawnHandle, event: PointerEvent) => {
    if (!marks || !isMainPress(event)) return;
    const { layer } = marks;
    const client = clientPointOf(event);
    const startHandle = kinds.kindOf(layer)?.startHandle;
    const drag = startHandle?.(store, layer.id, wanted.handle, geometry.toCanvas(client), client, textBox);
    // There is no drag if the type of the layer is unknown or its kind has no `startHandle`.
    // Returning here also keeps the cursor from being held with nothing to release it.
    if (!drag) return;
    pointerSession.track(
      (at) => drag.move(geometry.toCanvas(clientPointOf(at)), clientPointOf(at), isSnapOffKeyHeld(at)),
      () => {
        cursor.holdCursor(null);
        drag.end();
      },
      event,
    );
    cursor.holdCursor(wanted.cursor);
  };

  const makeHandle = (wanted: WantedHandle): DrawnHandle => {
    const node = new konva.Rect({
      name: 'layer-handle',
      handle: wanted.handle,
      fill: markColours.white,
      stroke: markColours.primary,
    });
    const handle: DrawnHandle = { wanted, node, filling: null };
    node.on('mouseenter', () => {
      pointed.enter(node, handle.wanted.cursor);
      fill(handle, markColours.primary);
    });
    node.on('mouseleave', () => {
      pointed.leave(node);
      fill(handle, markColours.white);
    });
    node.on('pointerdown', ({ evt }) => press(handle, evt));
    return handle;
  };

  const makeMarks = (layer: Layer): DrawnMarks => {
    const frame = new konva.Rect({ name: 'layer-frame', stroke: markColours.primary, listening: false });
    const group = new konva.Group({ name: 'layer-marks' }).add(frame);
    holder.add(group);
    return { layer, group, frame, handles: new Map() };
  };

  const draw = (layer: Layer, box: Box, wanted: readonly WantedHandle[], scale: number) => {
    // Another layer gets new nodes, while a new version of the same layer, such as after each step
    // of a drag, reuses them.
    if (marks?.layer.id !== layer.id) removeMarks();
    marks ??= makeMarks(layer);
    const { group, frame, handles } = marks;
    marks.layer = layer;
    // A locked layer still shows its marks, but they take no presses.
    group.setAttrs({ ...layerGroupPlaceOf(layer, box), listening: !layer.isLocked });
    // The group is already at the layer's position, so the box is measured from there. With a box
    // at x = 55 and a layer at x = 40, the frame starts at 15.
    const own = { ...box, x: box.x - layer.x, y: box.y - layer.y };
    // Both scales count: a layer scaled by 2 at a marks scale of 0.5 gets the sizes for 1.
    const sizes = handleSizesOf(layer.scale * scale);
    frame.setAttrs(frameIn(own, sizes));

    for (const [name, handle] of handles) {
      if (wanted.some(({ handle: kept }) => kept === name)) continue;
      removeHandle(handle);
      // A `Map` allows the current entry to be deleted during the loop.
      handles.delete(name);
    }
    for (const each of wanted) {
      let handle = handles.get(each.handle);
      if (!handle) {
        handle = makeHandle(each);
        handles.set(each.handle, handle);
        group.add(handle.node);
      }
      handle.wanted = each;
      handle.node.setAttrs(handleIn(own, each, sizes));
    }
  };

  let drawnFrom: readonly unknown[] = [];
  const follow = () => {
    const state = store.getState();
    const { toolMode, canvasSize, canvasZoom } = state;
    const layer = selectedLayerOf(state);
    const scale = marksScaleOf(canvasZoom);
    const from = [layer, toolMode, canvasSize, scale];
    // Most store changes concern none of these values. They are compared by identity, so a layer
    // or size must be replaced, not changed in place, to be drawn again.
    if (from.every((value, at) => value === drawnFrom[at]) && drawnFrom.length > 0) return;
    drawnFrom = from;

    // A layer without a frame has no handles either.
    const box = layer && frameShownOf(layer, toolMode) && layerBoxOf(layer, canvasSize, textBox);
    if (box) draw(layer, box, handlesOf(layer, toolMode, scale), scale);
    else removeMarks();
  };
  follow();
  const stops = [
    store.subscribe(follow),
    textBoxes.subscribe(() => {
      // A text can change its size without a change of its layer, for example when its font has loaded.
      drawnFrom = [];
      follow();
    }),
  ];
  return {
    stop() {
      // The subscriptions end before the nodes are destroyed, otherwise a late change could draw
      // new marks into the destroyed holder.
      for (const stop of stops) stop();
      removeMarks();
      holder.destroy();
    },
  };
};

/** The line is drawn inside of the rectangle. */
function frameIn({ x, y, width, height }: Box, { frameLine }: HandleSizes) {
  // With a line of 2 and a box 200 wide, the path is 198 wide from x = 1, so the line ends exactly
  // at the edges of the box.
  return {
    x: x + frameLine / 2,
    y: y + frameLine / 2,
    width: Math.max(width - frameLine, 0),
    height: Math.max(height - frameLine, 0),
    strokeWidth: frameLine,
  };
}

/** Including its outline, a handle has exactly the given size. The corner handles are round. */
function handleIn({ x, y, width, height }: Box, wanted: WantedHandle, sizes: HandleSizes) {
  const { handleLine, edgeRadius } = sizes;
  const outer = handleBoxOf(wanted, sizes);
  const shape = {
    width: Math.max(outer.width - handleLine, 0),
    height: Math.max(outer.height - handleLine, 0),
  };
  // `wanted.at` is a fraction of the box. For an outer size of 12 and a line of 2, the shape is 10
  // wide. At 0.5 of a box 200 wide it starts at 100 - 5 = 95, and half of the line on each side
  // makes up the 12 again. The outline for presses is then 8 wide, so it reaches 4 beyond the
  // shape. Half the width as the radius turns a square corner handle into a circle.
  return {
    ...shape,
    x: x + wanted.at.x * width - shape.width / 2,
    y: y + wanted.at.y * height - shape.height / 2,
    strokeWidth: handleLine,
    hitStrokeWidth: REACH * handleLine,
    cornerRadius: wanted.shape === 'corner' ? shape.width / 2 : Math.max(edgeRadius - handleLine / 2, 0),
  };
}
