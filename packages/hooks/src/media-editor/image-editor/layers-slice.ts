/*
 * Holds the layers, the selection and whether the layer list is open. Actions that touch several
 * of these build one change from the helpers for layer changes and pass it to a single `set`, so
 * that subscribers never see a selected layer that is already gone. The order of the spreads
 * matters: the mode change comes first, and later fields override it.
 */
import { NEW_CANVAS } from '@velmora/core/media-editor/image-editor/canvas-size';
import { layersWithChanges, movedLayers } from '@velmora/core/media-editor/image-editor/layer-list';
import { layersOfStored } from '@velmora/core/media-editor/image-editor/stored-layer';
import {
  modeAfterAdding,
  modeAfterEmptyClick,
  modeAfterPicking,
} from '@velmora/core/media-editor/image-editor/tool-modes';
import { snapshotOf } from './held-canvas';
import type { GetEditor, LayersSlice, SetEditor } from './image-editor-state';
import { layerDeselected, NOTHING_PICKED, withLayers } from './layer-changes';

export function createLayersSlice(set: SetEditor, get: GetEditor): LayersSlice {
  return {
    layers: [],
    selectedLayerId: null,
    editingTextLayerId: null,
    layerListOpen: false,

    // The new layer goes to the end of the list. With `selects` false, the mode and the current
    // selection stay as they are.
    addLayer(layer, selects = true) {
      const { layers, changeMode } = get();
      set({
        ...(selects && { ...changeMode(modeAfterAdding(layer)), selectedLayerId: layer.id }),
        layers: [...layers, layer],
      });
    },
    updateLayer(id, changes) {
      const state = get();
      // Only an explicit `false` deselects; changes without `isVisible` leave the selection alone.
      set({
        ...(changes.isVisible === false && layerDeselected(state, id)),
        layers: layersWithChanges(state.layers, id, changes),
      });
    },
    moveLayer: (fromId, toId) => set({ layers: movedLayers(get().layers, fromId, toId) }),
    selectLayer: (layer) => set({ ...get().changeMode(modeAfterPicking(layer)), selectedLayerId: layer.id }),
    toggleLayerLock(id) {
      const state = get();
      const layer = state.layers.find((each) => each.id === id);
      if (!layer) return;
      const isLocked = !layer.isLocked;
      set({
        ...(isLocked && layerDeselected(state, id)),
        layers: layersWithChanges(state.layers, id, { isLocked }),
      });
    },
    removeLayer(id) {
      const state = get();
      if (!state.layers.some((layer) => layer.id === id)) return;
      // Removing the last layer also closes the list: with only `a` left, removing `a` gives
      // `layers: []` and `layerListOpen: false`.
      set({ ...layerDeselected(state, id), ...withLayers(state.layers.filter((layer) => layer.id !== id)) });
    },

    deselect() {
      const { toolMode, changeMode } = get();
      set({ ...changeMode(modeAfterEmptyClick(toolMode)), ...NOTHING_PICKED });
    },
    // Unlike `deselect`, this keeps the tool mode.
    clearSelection: () => set(NOTHING_PICKED),
    selectTool: () => set({ ...get().changeMode('SELECT'), ...NOTHING_PICKED }),
    toggleCanvasMode() {
      const { toolMode, changeMode } = get();
      set(toolMode === 'CANVAS' ? changeMode('SELECT') : { ...changeMode('CANVAS'), ...NOTHING_PICKED });
    },

    toggleLayerList() {
      const { layers, layerListOpen } = get();
      // An empty list cannot be opened, which matches `withLayers` closing it.
      if (layers.length > 0) set({ layerListOpen: !layerListOpen });
    },
    closeLayerList: () => set({ layerListOpen: false }),

    snapshot: () => snapshotOf(get()),
    loadSnapshot(data) {
      const canvasSize = { width: data.canvas.width, height: data.canvas.height };
      // The selection is cleared explicitly, because `changeMode` closes a text only when it
      // leaves `TEXT_EDIT` and never resets `selectedLayerId`.
      set({
        ...get().changeMode('SELECT'),
        ...withLayers(layersOfStored(data, canvasSize)),
        ...NOTHING_PICKED,
        canvasSize,
      });
    },
    // Spreading `NEW_CANVAS` gives the state its own size object instead of the shared constant.
    clearEditor: () =>
      set({
        ...get().changeMode('SELECT'),
        ...withLayers([]),
        ...NOTHING_PICKED,
        canvasSize: { ...NEW_CANVAS },
      }),
  };
}
