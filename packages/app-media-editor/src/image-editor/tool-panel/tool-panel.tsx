/*
 * Draws the tools beside the canvas, or below it on a narrow screen, and connects each button to
 * an action. Most buttons call an action of the editor store, while the workspace and the
 * permanent copies are left to callbacks from the parent. The selection and canvas buttons also
 * read the tool mode back from the store, so they show the mode however it was changed.
 */
import type { ToolMode } from '@velmora/core/media-editor/image-editor/layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useState } from 'react';
import { useEditor } from '../editor-context';
import { HistoryPanelButton } from '../history-panel/history-panel-button';
import { EditorIcon } from '../parts/editor-icon';
import type { EditorIconName } from '../parts/editor-icon-markup';
import { AddImageButton } from '../picture-selector/add-image-button';
import type { PictureExports } from '../use-picture-exports';
import { ToolButton } from './tool-button';

export interface ToolPanelProps extends Pick<PictureExports, 'drawPicture'> {
  onDesignInWorkspace(): void;
  onMakePermanent: PictureExports['makePermanent'];
}

export function ToolPanel({ onDesignInWorkspace, onMakePermanent, drawPicture }: ToolPanelProps) {
  // Kept in state and not in a ref, so that the panel renders again once the element exists. In
  // the first render the two buttons that receive it get null.
  const [element, setElement] = useState<HTMLElement | null>(null);
  return (
    <div
      ref={setElement}
      role="group"
      aria-label="工具"
      className="absolute inset-x-0 bottom-0 flex scrollbar-none gap-1 overflow-x-auto border-t border-line bg-surface-2 px-3 pt-2 pb-[calc(0.5rem+env(safe-area-inset-bottom))] min-[769px]:inset-x-auto min-[769px]:top-1/2 min-[769px]:bottom-auto min-[769px]:left-4 min-[769px]:max-h-full min-[769px]:-translate-y-1/2 min-[769px]:flex-col min-[769px]:overflow-y-auto min-[769px]:rounded-2xl min-[769px]:border min-[769px]:p-2 min-[769px]:shadow-md"
    >
      <SelectToolButton />
      <CanvasToolButton />
      <ToolPanelDivider />
      <AddImageButton toolPanelElement={element} />
      <AddTextButton />
      <AddDrawingButton />
      <ToolPanelDivider />
      <DesignInWorkspaceButton onDesignInWorkspace={onDesignInWorkspace} />
      <HistoryPanelButton
        toolPanelElement={element}
        onMakePermanent={onMakePermanent}
        drawPicture={drawPicture}
      />
    </div>
  );
}

function ToolPanelDivider() {
  return (
    <div className="mx-1 w-px shrink-0 self-stretch bg-line min-[769px]:mx-0 min-[769px]:my-1 min-[769px]:h-px min-[769px]:w-auto" />
  );
}

function SelectToolButton() {
  // Actions are read without subscribing to the store, so a state change alone does not render
  // this button again.
  const { selectTool } = useEditor().store.getState();
  return <ModeButton mode="SELECT" name="選擇" icon="move" onClick={selectTool} />;
}

/** A toolbar that is fading out stays on the page for a moment. */
const OPEN_TOOLBAR = '[data-test="editor-toolbar"]:not([inert])';

function CanvasToolButton() {
  const { toggleCanvasMode } = useEditor().store.getState();
  // The action is handed over uncalled, together with the selector of the toolbar that it opens.
  const toggle = () => openToWrite(toggleCanvasMode, OPEN_TOOLBAR, { replaces: true });
  return <ModeButton mode="CANVAS" name="畫布" icon="grid" onClick={toggle} />;
}

function AddTextButton() {
  // The click handler below is wrapped in a function, because the button would otherwise pass its
  // click event to addTextLayer as an argument.
  const { addTextLayer } = useEditor().store.getState();
  return (
    <ToolButton tooltip="新增文字" onClick={() => addTextLayer()}>
      <EditorIcon name="type" />
    </ToolButton>
  );
}

function AddDrawingButton() {
  const { enterDrawingMode } = useEditor().store.getState();
  return (
    <ToolButton tooltip="繪圖模式" onClick={enterDrawingMode}>
      <EditorIcon name="brush" />
    </ToolButton>
  );
}

export function DesignInWorkspaceButton({ onDesignInWorkspace }: { onDesignInWorkspace(): void }) {
  return (
    <ToolButton tooltip="智能設計" onClick={onDesignInWorkspace}>
      <EditorIcon name="sparkles" />
    </ToolButton>
  );
}

interface ModeButtonProps {
  mode: ToolMode;
  name: string;
  icon: EditorIconName;
  onClick(): void;
}

function ModeButton({ mode, name, icon, onClick }: ModeButtonProps) {
  // Selects a boolean instead of the mode itself, so a change between two other modes leaves the
  // value the same. It sets both the look and aria-pressed, which keeps them in agreement.
  const isOn = useImageEditorStore(useEditor().store, ({ toolMode }) => toolMode === mode);
  return (
    <ToolButton tooltip={name} active={isOn} aria-pressed={isOn} onClick={onClick}>
      <EditorIcon name={icon} />
    </ToolButton>
  );
}
