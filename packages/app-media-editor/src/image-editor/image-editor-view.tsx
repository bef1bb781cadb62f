import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { usePhoneEscape } from '@velmora/hooks/shared/use-phone-escape';
import { Spinner } from '@velmora/ui/status/spinner';
import { BusyCover } from './busy-cover';
import { CanvasMode } from './canvas-mode/canvas-mode';
import { DraftQuestionDialog } from './draft-question-dialog';
import { DrawingMode } from './drawing-mode/drawing-mode';
import { type Editor, EditorContext } from './editor-context';
import { ImageMode } from './image-mode/image-mode';
import { LayerListToggle } from './layers/layer-list-toggle';
import { LayerPanel } from './layers/layer-panel';
import { TransformTooltips } from './parts/transform-tooltips';
import { LayerGeometryProvider } from './stage/layer-geometry-provider';
import { useMergedPicture } from './stage/layer-kinds/use-merged-picture';
import { StageCanvas } from './stage/stage-canvas';
import { TextEditorProvider } from './text-mode/text-editor-provider';
import { TextMode } from './text-mode/text-mode';
import { ToolPanel } from './tool-panel/tool-panel';
import { useOpenPendingPicture } from './use-open-pending-picture';
import { usePictureExports } from './use-picture-exports';

/**
 * The layout of the editor. The root is a stacking context, so that floating parts stay below dialogs and the title bar.
 */
export function ImageEditorView(editor: Editor) {
  const { store, persistence } = editor;
  const { busy, designInWorkspace, makePermanent, drawPicture } = usePictureExports(
    store,
    useMergedPicture(store),
  );
  const isPictureOpening = useOpenPendingPicture(editor);
  const isAsked = useImageEditorStore(store, ({ draftQuestion }) => draftQuestion !== null);
  const hasDesign = useImageEditorStore(store, ({ isInitialized }) => isInitialized);
  const isListOpen = useImageEditorStore(store, ({ layerListOpen }) => layerListOpen);
  const isOpening = persistence !== null && !hasDesign;

  return (
    <EditorContext value={editor}>
      <LayerGeometryProvider>
        <TextEditorProvider>
          <div className="relative isolate h-full">
            <div
              // When the design has loaded it replaces the canvas, so anything done before would be lost.
              inert={isOpening}
              tabIndex={-1}
              data-test="image-editor"
              className="flex h-full flex-col overflow-hidden bg-surface -outline-offset-2 select-none"
            >
              <div
                // In a wide window, the panel of a toolbar, such as 「邊框」, covers the 「圖層」 panel, because there may be
                // no room for both. On a phone, the backdrop covers the toolbars.
                className="relative flex min-h-0 flex-1 max-md:isolate"
              >
                <ImageMode />
                <TextMode />
                <DrawingMode />
                <CanvasMode />
                <StageCanvas />
              </div>
              {isListOpen && <PhoneBackdrop onClose={store.getState().closeLayerList} />}
              <LayerListToggle />
              {isListOpen && <LayerPanel />}
              <ToolPanel
                onDesignInWorkspace={() => void designInWorkspace()}
                onMakePermanent={makePermanent}
                drawPicture={drawPicture}
              />
              <TransformTooltips />
            </div>
            {isOpening && <OpeningNote />}
          </div>
        </TextEditorProvider>
      </LayerGeometryProvider>
      {persistence && <DraftQuestionDialog store={store} persistence={persistence} />}
      {(busy || (isPictureOpening && !isAsked)) && <BusyCover />}
    </EditorContext>
  );
}

/** The backdrop of the 「圖層」 panel, which is in the middle of a phone's screen. */
function PhoneBackdrop({ onClose }: { onClose(): void }) {
  usePhoneEscape(onClose, true);
  return (
    <div
      data-test="image-editor-backdrop"
      onClick={onClose}
      className="fixed inset-x-0 top-title-bar bottom-0 bg-black/50 md:hidden"
    />
  );
}

/** Covers the empty canvas until the design has loaded. The text appears after a delay, so that it does not flash. */
const OpeningNote = () => (
  <div role="status" className="absolute inset-0 flex items-center justify-center bg-surface text-muted">
    <span className="flex items-center gap-2 transition-opacity delay-200 starting:opacity-0">
      <Spinner size="4" />
      載入中...
    </span>
  </div>
);
