import {
  clampedToolSize,
  type ToolSizes,
  toolSizesFor,
} from '@velmora/core/media-editor/image-editor/fill-tool-sizes';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type FillTool = 'brush' | 'eraser';

export interface MaskStroke {
  /** In pixels of the filled part of the picture. */
  points: readonly Point[];
  width: number;
  isEraser: boolean;
}

export interface FillMaskState {
  /** The size of the part of the picture that is filled, in pixels of the picture. */
  width: number;
  height: number;
  strokes: readonly MaskStroke[];
  tool: FillTool;
  /** The sizes that the person has chosen. Null means a size that depends on the picture. */
  brushSize: number | null;
  eraserSize: number | null;
  isStroking: boolean;

  setPicture(width: number, height: number): void;
  start(point: Point): void;
  extend(...path: Point[]): void;
  end(): void;
  undo(): void;
  clear(): void;
  pick(tool: FillTool): void;
  setSize(next: number): void;
}

export type FillMaskStore = StoreApi<FillMaskState>;

/** What the person paints over a picture in the 智慧填補 dialog. */
export function createFillMaskStore(): FillMaskStore {
  return createStore<FillMaskState>()((set, get) => ({
    width: 0,
    height: 0,
    strokes: [],
    tool: 'brush',
    brushSize: null,
    eraserSize: null,
    isStroking: false,

    setPicture: (width, height) => set({ width, height }),
    start(point) {
      const { strokes, tool } = get();
      // The point is added twice, because a single click must paint a dot.
      const points = [point, { ...point }];
      const stroke = { points, width: currentToolSize(get()), isEraser: tool === 'eraser' };
      set({ strokes: [...strokes, stroke], isStroking: true });
    },
    extend(...path) {
      const { strokes, isStroking } = get();
      const last = strokes.at(-1);
      if (isStroking && last) {
        set({ strokes: strokes.with(-1, { ...last, points: [...last.points, ...path] }) });
      }
    },
    end: () => set({ isStroking: false }),
    undo() {
      const { strokes } = get();
      if (strokes.length > 0) set({ strokes: strokes.slice(0, -1), isStroking: false });
    },
    clear: () => set({ strokes: [], isStroking: false }),
    pick: (tool) => set({ tool }),
    setSize(next) {
      const size = clampedToolSize(next, toolSizesOf(get()).max);
      set(get().tool === 'eraser' ? { eraserSize: size } : { brushSize: size });
    },
  }));
}

export function toolSizesOf({ width, height }: Pick<FillMaskState, 'width' | 'height'>): ToolSizes {
  return toolSizesFor(width, height);
}

export function currentToolSize(state: FillMaskState): number {
  const { brush, eraser } = toolSizesOf(state);
  return state.tool === 'eraser' ? (state.eraserSize ?? eraser) : (state.brushSize ?? brush);
}

export function useFillMask<Value>(store: FillMaskStore, selector: (state: FillMaskState) => Value): Value {
  return useStore(store, selector);
}
