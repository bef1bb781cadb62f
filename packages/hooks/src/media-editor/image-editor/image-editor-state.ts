import type { AspectRatioMode } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { DraftQuestion, EditFileVersion } from '@velmora/core/media-editor/image-editor/edit-file';
import type { Corner, Handle, Point, Size } from '@velmora/core/media-editor/image-editor/geometry';
import type {
  EditorData,
  Layer,
  LayerChanges,
  SnapGuide,
  TextAlign,
  TextBoxOf,
  ToolMode,
  WordsBoxOf,
} from '@velmora/core/media-editor/image-editor/layer';
import type { StoreApi } from 'zustand/vanilla';
import type { HeldCanvas } from './held-canvas';

/**
 * The state of one open 圖像編輯器. Each action keeps the objects of the layers that it does not change. If an action
 * replaces `layers` or `canvasSize`, that counts as an edit of the design, even if the values are the same.
 */
export interface ImageEditorState
  extends CanvasSlice, LayersSlice, TransformSlice, TextLayerSlice, DrawingSlice, EditFileSlice {
  /**
   * Returns the state after switching to the mode `next`, so that an action can set it together with its own changes.
   */
  changeMode(next: ToolMode): Partial<ImageEditorState>;
  /** Handles the Delete key. Returns whether a layer was removed. */
  removeSelectedByKey(): boolean;
}

export type ImageEditorStore = StoreApi<ImageEditorState>;

export type SetEditor = ImageEditorStore['setState'];
export type GetEditor = ImageEditorStore['getState'];

/** A drag that gets the distance from its start, in pixels of the window. */
export interface ClientDrag {
  /** `disableSnap` is true while Ctrl or Cmd is pressed. */
  move(clientDx: number, clientDy: number, disableSnap: boolean): void;
  end(): void;
}

/** A drag that gets the position of the pointer on the canvas, and in the window for its tooltip. */
export interface PointerDrag {
  move(at: Point, clientAt: Point, disableSnap: boolean): void;
  end(): void;
}

export interface CanvasSlice {
  canvasSize: Size;
  /** In percent. */
  canvasZoom: number;
  toolMode: ToolMode;
  aspectRatioMode: AspectRatioMode;

  typeCanvasSize(side: keyof Size, text: string): void;
  setZoom(zoom: number): void;
  typeZoom(text: string): void;
  setAspectRatioMode(mode: AspectRatioMode): void;
  /** `dx` and `dy` are the distance of the pointer from the start, divided by the zoom. */
  startCanvasResize(
    handle: Handle,
    textBox: TextBoxOf,
  ): { move(dx: number, dy: number, disableSnap: boolean): void; end(): void };
}

export interface LayersSlice {
  /** From bottom to top. */
  layers: readonly Layer[];
  selectedLayerId: string | null;
  /** The text layer that is being edited on the canvas. */
  editingTextLayerId: string | null;
  /** Whether the 「圖層」 panel is open. */
  layerListOpen: boolean;

  /** Unless `selects` is false, the layer is selected and its tool activated. */
  addLayer(layer: Layer, selects?: boolean): void;
  updateLayer(id: string, changes: LayerChanges): void;
  /** Moves a layer to the position of another. */
  moveLayer(fromId: string, toId: string): void;
  selectLayer(layer: Layer): void;
  toggleLayerLock(id: string): void;
  removeLayer(id: string): void;
  /** Called when the person clicks beside all layers. */
  deselect(): void;
  clearSelection(): void;
  selectTool(): void;
  toggleCanvasMode(): void;
  toggleLayerList(): void;
  closeLayerList(): void;
  snapshot(): EditorData;
  loadSnapshot(data: EditorData): void;
  clearEditor(): void;
}

export interface TransformSlice {
  /** The vertical lines to which the dragged layer has snapped. */
  snapGuidesX: readonly SnapGuide[];
  /** The horizontal lines to which the dragged layer has snapped. */
  snapGuidesY: readonly SnapGuide[];
  /** Whether a layer is being dragged on the canvas or resized. */
  isTransforming: boolean;
  isResizing: boolean;
  /** The size that is shown in the tooltip while resizing. */
  resizeDimensions: Size;
  resizeTooltipPos: Point;
  /** Whether a layer is being dragged by its handle. */
  isMovingAny: boolean;
  isRotatingAny: boolean;
  rotationTooltipAngle: number;
  rotationTooltipPos: Point;

  clearSnapGuides(): void;
  /** The functions that start a drag return null if it is not possible. Then nothing has changed. */
  startLayerDrag(id: string, textBox: TextBoxOf): ClientDrag | null;
  startResize(
    id: string,
    handle: Handle,
    pointer: Point,
    client: Point,
    textBox: TextBoxOf,
  ): PointerDrag | null;
  startRotate(
    id: string,
    center: Point,
    pointer: Point,
    client: Point,
  ): { move(at: Point, clientAt: Point): void; end(): void } | null;
  startMoveHandle(id: string, textBox: TextBoxOf): ClientDrag | null;
}

export interface TextLayerSlice {
  /** The text layer that the text toolbar changes. */
  textToolbarLayerId: string | null;
  /** The values that were last chosen in the text toolbar. It shows them even if the selected text looks different. */
  textColour: string;
  textFontFamily: string;
  isScalingText: boolean;
  /** The size compared to that at the start of the drag. Null if no text is being scaled. */
  textScalePercent: number | null;
  textScaleTooltipPos: Point | null;

  setTextColour(colour: string): void;
  setTextFontFamily(fontFamily: string): void;
  openText(id: string): void;
  addTextLayer(): void;
  editTextFromPanel(id: string): void;
  writeTextContent(html: string): void;
  setTextAlign(align: TextAlign): void;
  startTextScale(id: string, corner: Corner, client: Point, wordsBox: WordsBoxOf): PointerDrag | null;
}

export interface DrawingSlice {
  brushColour: string;
  brushSize: number;
  eraserSize: number;
  isEraser: boolean;
  /** Whether a stroke is being drawn. */
  isDrawing: boolean;

  setBrushColour(colour: string): void;
  toggleEraser(): void;
  /** Sets the size of the eraser if it is active, otherwise of the brush. */
  setPenSize(size: number): void;
  addDrawingLayer(): void;
  enterDrawingMode(): void;
  /** The points are on the canvas. Returns whether a stroke was started. */
  startStroke(point: Point): boolean;
  extendStroke(...points: Point[]): void;
  endStroke(): void;
}

/** The design to which the canvas belongs, and whether it is saved. */
export interface EditFileSlice {
  /** If null, the next save creates a design. */
  currentFileId: string | null;
  /** Sorted from new to old. */
  versions: readonly EditFileVersion[];
  /** The version that the editor shows. */
  currentVersionId: string | null;
  /** The version with which the site opens the design. */
  siteVersionId: string | null;
  /**
   * Whether the canvas is a draft that was restored while the site could not be reached. The site may have a newer
   * design.
   */
  siteUnchecked: boolean;
  draftQuestion: DraftQuestion | null;
  isSaving: boolean;
  /** Whether the first canvas has been opened. */
  isInitialized: boolean;
  autoSavePaused: boolean;
  /** The last canvas that was loaded from the site. If the objects in the store differ, the canvas has been edited. */
  loadedFromSite: HeldCanvas | null;

  /** Stores to which design the canvas belongs, as the site has returned it. */
  setFile(file: FileOfCanvas): void;
  /** Stores to which design a draft belongs, if it is shown while the site cannot be reached. */
  setFileOfDraft(id: string, baseVersionId?: string | null): void;
  askAboutDraft(question: DraftQuestion): void;
  endDraftQuestion(): void;
  /** Keeps the canvas, but it no longer belongs to a design. */
  detachFile(): void;
  /** Sets the version for the editor and for the site. */
  setCurrentVersionId(id: string | null): void;
  /** Sets only the version that the editor shows. */
  showVersion(id: string | null): void;
  setVersions(versions: readonly EditFileVersion[]): void;
  pauseAutoSave(paused: boolean): void;
  markSaving(saving: boolean): void;
  markInitialized(): void;
  /** Like `loadSnapshot`, for a canvas that the site has, so that it does not count as an edit. */
  loadSaved(data: EditorData): void;
}

export interface FileOfCanvas {
  id: string;
  versions?: readonly EditFileVersion[] | null;
  current_version_id?: string | null;
}
