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
 * Everything that a person edits in one opening of the 圖像編輯器. Each action writes one change, and replaces what it
 * changes: a layer that it left alone stays the same object. Any new `layers` or `canvasSize` counts as an edit of
 * the design, also one that holds the same values.
 */
export interface ImageEditorState
  extends CanvasSlice, LayersSlice, TransformSlice, TextLayerSlice, DrawingSlice, EditFileSlice {
  /** The change that entering `next` brings, for an action to write with its own. */
  changeMode(next: ToolMode): Partial<ImageEditorState>;
  /** The Delete key. Returns whether it removed a layer. */
  removeSelectedByKey(): boolean;
}

export type ImageEditorStore = StoreApi<ImageEditorState>;

export type SetEditor = ImageEditorStore['setState'];
export type GetEditor = ImageEditorStore['getState'];

/** A drag that is told how far the pointer is from its press, in window pixels. */
export interface ClientDrag {
  /** `disableSnap`: Ctrl or Cmd is held. */
  move(clientDx: number, clientDy: number, disableSnap: boolean): void;
  end(): void;
}

/** A drag that is told where the pointer is: on the canvas, and in the window for its tip. */
export interface PointerDrag {
  move(at: Point, clientAt: Point, disableSnap: boolean): void;
  end(): void;
}

export interface CanvasSlice {
  canvasSize: Size;
  /** Percent. */
  canvasZoom: number;
  toolMode: ToolMode;
  aspectRatioMode: AspectRatioMode;

  typeCanvasSize(side: keyof Size, text: string): void;
  setZoom(zoom: number): void;
  typeZoom(text: string): void;
  setAspectRatioMode(mode: AspectRatioMode): void;
  /** `dx` and `dy`: the pointer's way in the window since the press, divided by the scale of the zoom. */
  startCanvasResize(
    handle: Handle,
    textBox: TextBoxOf,
  ): { move(dx: number, dy: number, disableSnap: boolean): void; end(): void };
}

export interface LayersSlice {
  /** The lowest first. */
  layers: readonly Layer[];
  selectedLayerId: string | null;
  /** The text that is typed in on the canvas. */
  editingTextLayerId: string | null;
  /** The 「圖層」 panel. */
  layerListOpen: boolean;
  generateId(): string;

  addLayer(layer: Layer): void;
  updateLayer(id: string, changes: LayerChanges): void;
  /** Puts a layer in the place of another. */
  moveLayer(fromId: string, toId: string): void;
  selectLayer(layer: Layer): void;
  toggleLayerLock(id: string): void;
  removeLayer(id: string): void;
  clearLayers(): void;
  /** For a press beside all layers. */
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
  /** The lines down the canvas at which something snaps. */
  snapGuidesX: readonly SnapGuide[];
  /** The lines across it. */
  snapGuidesY: readonly SnapGuide[];
  /** A layer is dragged on the stage or resized. */
  isTransforming: boolean;
  isResizing: boolean;
  /** The drawn size, for the tip of a resize. */
  resizeDimensions: Size;
  resizeTooltipPos: Point;
  /** The move handle drags a layer. */
  isMovingAny: boolean;
  isRotatingAny: boolean;
  rotationTooltipAngle: number;
  rotationTooltipPos: Point;

  clearSnapGuides(): void;
  /** Each start returns null when the move may not begin. Nothing has changed then. */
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
  /** The text that the toolbar and the text box write into. */
  textToolbarLayerId: string | null;
  /** What was picked last in the text toolbar, which shows it, whatever the picked words look like. */
  textColour: string;
  textFontFamily: string;
  isScalingText: boolean;
  /** Against the size at the press. Null when no text is scaled. */
  textScalePercent: number | null;
  textScaleTooltipPos: Point | null;

  setTextColour(colour: string): void;
  setTextFontFamily(fontFamily: string): void;
  openText(id: string): void;
  closeText(): void;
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
  /** A stroke is being drawn. */
  isDrawing: boolean;

  setBrushColour(colour: string): void;
  toggleEraser(): void;
  /** The size of the eraser while it is on, else of the brush. */
  setPenSize(size: number): void;
  addDrawingLayer(): void;
  enterDrawingMode(): void;
  /** Takes points of the canvas. Returns whether the stroke began. */
  startStroke(point: Point): boolean;
  extendStroke(...points: Point[]): void;
  endStroke(): void;
}

/** Which design the canvas belongs to, and the state of its save. */
export interface EditFileSlice {
  /** Null: the next save makes a design. */
  currentFileId: string | null;
  /** The newest first. */
  versions: readonly EditFileVersion[];
  /** The version that the editor shows. */
  currentVersionId: string | null;
  /** The version at which the site opens the design. */
  siteVersionId: string | null;
  /** The canvas is a draft that was put back while the site was out of reach. It may be older than the design there. */
  siteUnchecked: boolean;
  draftQuestion: DraftQuestion | null;
  isSaving: boolean;
  /** The first canvas of this opening stands. */
  isInitialized: boolean;
  autoSavePaused: boolean;
  /** What the last canvas from the site put on the store, to tell an edit by identity. */
  loadedFromSite: HeldCanvas | null;

  takeFile(file: TakenFile): void;
  takeFileOfDraft(id: string, keptOnVersionId?: string | null): void;
  askAboutDraft(question: DraftQuestion): void;
  endDraftQuestion(): void;
  dropFile(): void;
  setCurrentVersionId(id: string | null): void;
  showVersion(id: string | null): void;
  setVersions(versions: readonly EditFileVersion[]): void;
  pauseAutoSave(paused: boolean): void;
  markSaving(saving: boolean): void;
  markInitialized(): void;
  loadSaved(data: EditorData): void;
}

export interface TakenFile {
  id: string;
  versions?: readonly EditFileVersion[];
  current_version_id?: string | null;
}
