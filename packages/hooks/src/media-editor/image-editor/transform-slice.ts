/*
 * Turns pointer gestures into a new place, size or angle of a layer. Each gesture begins with a
 * start method, which returns null if it cannot begin and otherwise a `move` for the steps and an
 * `end` for the release. `move` stores the layers together with what is shown beside them, such as
 * guides or a tooltip, in one `set`, so they always match. `end` has to be called, because it
 * clears the flags that keep the Layer Bar hidden.
 */
import { viewportScaleOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import { drawnSize, isCorner, type Point, type Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer, TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import { layerBoxOf, layerPlaceOf } from '@velmora/core/media-editor/image-editor/layer-box';
import { layersWithChanges } from '@velmora/core/media-editor/image-editor/layer-list';
import {
  boxedStep,
  cornerResizeStart,
  cornerResizeStep,
  edgeResizeStep,
  layerFrameOf,
  pointerInLayerFrame,
  resizeStartLayerBox,
  turnedResizeStep,
} from '@velmora/core/media-editor/image-editor/layer-resize';
import { pointerAngle, rotationStep } from '@velmora/core/media-editor/image-editor/layer-turn';
import {
  dragDistanceOf,
  snappedPosition,
  snapTargets,
  stepSnapDistance,
} from '@velmora/core/media-editor/image-editor/snapping';
import { modeAfterPicking } from '@velmora/core/media-editor/image-editor/tool-modes';
import type { GetEditor, ImageEditorState, SetEditor, TransformSlice } from './image-editor-state';
import { guidesShown, NO_GUIDES_SHOWN, TEXT_CLOSED, whileUntouched } from './layer-changes';
import { textEditingChanges } from './text-layer-slice';

/** Whether to hide the Layer Bar, because a layer is being moved, resized or rotated. */
export function isLayerBarHidden(
  state: Pick<ImageEditorState, 'isTransforming' | 'isRotatingAny' | 'isMovingAny' | 'isScalingText'>,
): boolean {
  // `isTransforming` covers both dragging and resizing. `isScalingText` is set by the text slice.
  return state.isTransforming || state.isRotatingAny || state.isMovingAny || state.isScalingText;
}

/** Each step of a drag is computed from the layer as it was at the start. */
export function createTransformSlice(set: SetEditor, get: GetEditor): TransformSlice {
  const layerOf = (id: string) => get().layers.find((layer) => layer.id === id);
  // Wraps the steps of every gesture here in `whileUntouched`, which gets a fresh lookup of the
  // layer to compare with.
  const stepsOf = <Step extends unknown[]>(id: string, move: (...step: Step) => void) =>
    whileUntouched(() => layerOf(id), move);

  /** The changes for moving a layer by a distance on the canvas. */
  const movedBy = (layer: Layer, shift: Point, textBox: TextBoxOf, disableSnap: boolean) => {
    const { canvasZoom, canvasSize, layers } = get();
    // `shift` is the whole distance since the press, so a snap does not carry over into the next
    // step. If a layer from x 100 snaps to 110 at a shift of 7, a shift of 12 is again counted
    // from 100.
    const snapped = snappedPosition(
      layer.x + shift.x,
      layer.y + shift.y,
      layer,
      layers,
      textBox,
      canvasSize,
      stepSnapDistance(canvasZoom, disableSnap),
    );
    const { x, y } = snapped;
    return { layers: layersWithChanges(layers, layer.id, { x, y }), ...guidesShown(snapped) };
  };
  const shiftOnCanvas = (clientDx: number, clientDy: number): Point => {
    // The pointer moves in client pixels, but layers are placed in canvas units. At a scale of
    // 0.5, 10 pixels are a distance of 20 on the canvas.
    const scale = viewportScaleOf(get().canvasZoom);
    return { x: clientDx / scale, y: clientDy / scale };
  };

  return {
    ...NO_GUIDES_SHOWN,
    isTransforming: false,
    isResizing: false,
    resizeDimensions: { width: 0, height: 0 },
    resizeTooltipPos: { x: 0, y: 0 },
    isMovingAny: false,
    isRotatingAny: false,
    rotationTooltipAngle: 0,
    rotationTooltipPos: { x: 0, y: 0 },

    clearSnapGuides: () => set(NO_GUIDES_SHOWN),

    startLayerDrag(id, textBox) {
      const { toolMode, editingTextLayerId, selectedLayerId } = get();
      const layer = layerOf(id);
      if (!layer || layer.isLocked || toolMode === 'DRAWING' || editingTextLayerId === id) return null;
      // Must be read before the next line selects the layer. Otherwise the first click on a text
      // would already count as the second and open it for editing.
      const wasPicked = selectedLayerId === id;
      set({ selectedLayerId: id, ...TEXT_CLOSED });

      let hasMoved = false;
      return {
        move: stepsOf(id, (clientDx, clientDy, disableSnap) => {
          const shift = shiftOnCanvas(clientDx, clientDy);
          const farthest = Math.max(Math.abs(shift.x), Math.abs(shift.y));
          // A small movement still counts as a click. The larger of the two directions decides, so
          // a shift of 3 and 4 counts as 4. Once the drag has begun, the limit no longer applies,
          // and the layer can be brought back close to its start.
          if (!hasMoved && farthest < dragDistanceOf(get().canvasZoom)) return;
          hasMoved = true;
          set({ ...movedBy(layer, shift, textBox, disableSnap), isTransforming: true });
        }),
        end() {
          // The layer is looked up again, because it may have been removed since the press. A
          // click also has no effect if another layer has been selected meanwhile.
          const now = layerOf(id);
          const isTap = !hasMoved && get().selectedLayerId === id;
          set({
            ...(now && isTap && tapped(get(), now, wasPicked)),
            ...NO_GUIDES_SHOWN,
            isTransforming: false,
          });
        },
      };
    },

    // Unlike a drag of the layer itself, the handle moves it from the first pixel, and neither
    // selects it nor treats a short press as a click.
    startMoveHandle(id, textBox) {
      const layer = layerOf(id);
      if (!layer || layer.isLocked) return null;
      set({ isMovingAny: true });
      return {
        move: stepsOf(id, (clientDx, clientDy, disableSnap) =>
          set(movedBy(layer, shiftOnCanvas(clientDx, clientDy), textBox, disableSnap)),
        ),
        end: () => set({ ...NO_GUIDES_SHOWN, isMovingAny: false }),
      };
    },

    startResize(id, handle, pointer, client, textBox) {
      const layer = layerOf(id);
      // A layer whose box cannot be determined cannot be resized. The state is changed only after
      // this check and the one for the handle, so a refused start leaves nothing to clean up.
      const box = layer && layerBoxOf(layer, get().canvasSize, textBox);
      if (!layer || !box) return null;
      const frame = layerFrameOf(box, layer.rotation);
      const pressed = pointerInLayerFrame(frame, pointer);
      const stepOf = resizeOf(layer, pressed);
      if (!stepOf) return null;

      const showTip = (resizeDimensions: Size, resizeTooltipPos: Point) => ({
        resizeDimensions,
        resizeTooltipPos,
      });
      set({
        ...showTip(drawnSize(resizeStartLayerBox(layer, get().canvasSize), layer.scale), client),
        isTransforming: true,
        isResizing: true,
      });
      return {
        move: stepsOf(id, (at, clientAt, disableSnap) => {
          // Read at each step, so that zoom, canvas size and the other layers are current. Only
          // the resized layer is taken from the press.
          const { layers, canvasSize, canvasZoom } = get();
          const targets = snapTargets(id, layers, textBox, canvasSize);
          const distance = stepSnapDistance(canvasZoom, disableSnap, frame.rotation);
          // The pointer is turned into the frame of the layer first, so `stepOf` can calculate as
          // if the layer were not rotated.
          const step = turnedResizeStep(frame, at, (unturned) =>
            boxedStep(layer, stepOf(unturned, targets, canvasSize, distance), canvasSize, textBox),
          );
          if (!step) return;
          set({
            ...showTip(step.dimensions, clientAt),
            layers: layersWithChanges(layers, id, { ...step.changes, ...layerPlaceOf(step.layer, step.box) }),
            ...guidesShown(step),
          });
        }),
        end: () => set({ ...NO_GUIDES_SHOWN, isTransforming: false, isResizing: false }),
      };

      // Declared after the `return`, but callable above, because function declarations are
      // hoisted. It picks the calculation once per gesture.
      function resizeOf(resized: Layer, from: Point) {
        if (isCorner(handle)) {
          const start = cornerResizeStart(resized, handle, from, get().canvasSize);
          return (...step: StepInput) => cornerResizeStep(start, ...step);
        }
        // Only pictures can be resized by an edge. For other layers, null makes `startResize`
        // refuse the gesture.
        if (resized.type !== 'IMAGE') return null;
        return (...step: StepInput) => edgeResizeStep({ layer: resized, pointer: from }, handle, ...step);
      }
    },

    startRotate(id, center, pointer, client) {
      const layer = layerOf(id);
      if (!layer) return null;
      // The angle at the press is the reference, so the layer turns by the movement since then and
      // does not jump to the pointer.
      const startAngle = pointerAngle(pointer, center);
      // Only the tooltip is rounded. At a rotation of 44.6 it shows 45, while the layer keeps
      // 44.6.
      const showTip = (rotation: number, rotationTooltipPos: Point) => ({
        rotationTooltipAngle: Math.round(rotation),
        rotationTooltipPos,
      });
      set({ ...showTip(layer.rotation, client), isRotatingAny: true });
      return {
        move: stepsOf(id, (at, clientAt) => {
          const rotation = rotationStep(layer.rotation, startAngle, pointerAngle(at, center));
          set({
            ...showTip(rotation, clientAt),
            layers: layersWithChanges(get().layers, id, { rotation }),
          });
        }),
        end: () => set({ isRotatingAny: false }),
      };
    },
  };
}

/**
 * The arguments of a step without the first one, which `resizeOf` has already filled in. Corner
 * and edge steps can thus be called in the same way.
 */
type StepInput = Parameters<typeof cornerResizeStep> extends [unknown, ...infer Rest] ? Rest : never;

/** Clicking a text that is already selected starts editing it. */
function tapped(state: ImageEditorState, layer: Layer, wasPicked: boolean): Partial<ImageEditorState> {
  // The editing changes come last, so that 'TEXT_EDIT' wins over the mode for picking. For a first
  // click, `wasPicked` is false and spreads to nothing.
  return {
    ...state.changeMode(modeAfterPicking(layer)),
    ...(wasPicked && textEditingChanges(state, layer.id)),
  };
}
