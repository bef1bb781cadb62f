/*
 * Renders the controls below the picture in the smart fill window. Tool, size and strokes live in
 * the mask store: the toolbar subscribes to the values it shows and changes them through the
 * store's actions, so the canvas reacts without a callback between the two. The prompt is
 * different, because the parent owns it and receives each edit.
 */
import { SMART_FILL_PROMPT_MAX_LENGTH } from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import {
  currentToolSize,
  type FillMaskStore,
  type FillTool,
  toolSizesOf,
  useFillMask,
} from '@velmora/hooks/media-editor/image-editor/fill-mask-store';
import { Slider } from '@velmora/ui/form/slider';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { ToolbarDivider, ToolbarLabel } from '../parts/editor-toolbar';
import { ToolbarIconButton } from '../parts/toolbar-button';

export interface SmartFillToolbarProps {
  mask: FillMaskStore;
  prompt: string;
  isFilling: boolean;
  /**
   * The prompt is a controlled value: the field shows a typed character once the parent passes the
   * new text back.
   */
  onPromptChange(words: string): void;
  /** Called after each press of 復原 and 清除. */
  onUndone(): void;
}

/**
 * Each `tool` value is also used as the icon's name and as the end of the test id, so `brush`
 * gives `smart-fill-brush`. A new tool therefore needs an icon of the same name.
 */
const TOOLS: readonly { tool: FillTool; label: string }[] = [
  { tool: 'brush', label: '筆刷' },
  { tool: 'eraser', label: '橡皮擦' },
];

/** The toolbar below the picture. */
export function SmartFillToolbar({
  mask,
  prompt,
  isFilling,
  onPromptChange,
  onUndone,
}: SmartFillToolbarProps) {
  const promptId = useId();
  const picked = useFillMask(mask, ({ tool }) => tool);
  const size = useFillMask(mask, currentToolSize);
  // The limits are derived from the state, like the size, so the slider follows when another tool
  // brings other limits. Each is selected as a plain number, which compares as equal while it is
  // unchanged.
  const min = useFillMask(mask, (state) => toolSizesOf(state).min);
  const max = useFillMask(mask, (state) => toolSizesOf(state).max);
  // Actions are read without a subscription, since they are called and not shown.
  const { pick, setSize, undo, clear } = mask.getState();

  return (
    <div className="flex shrink-0 flex-wrap items-center justify-center gap-x-2 gap-y-3 p-3">
      <div className="flex w-full max-w-3xl items-center gap-2">
        <ToolbarLabel>
          <label htmlFor={promptId}>提示詞</label>
        </ToolbarLabel>
        <TextInput
          id={promptId}
          value={prompt}
          maxLength={SMART_FILL_PROMPT_MAX_LENGTH}
          placeholder="選填：描述要畫進塗抹範圍的內容，例如「一盆綠色植物」。不填就直接移除。"
          disabled={isFilling}
          onChange={(words) => onPromptChange(String(words))}
          data-testid="smart-fill-prompt"
        />
      </div>
      <div className="flex w-full items-center justify-center gap-2">
        {TOOLS.map(({ tool, label }) => (
          <ToolbarIconButton
            key={tool}
            label={label}
            active={tool === picked}
            aria-pressed={tool === picked}
            onClick={() => pick(tool)}
            data-testid={`smart-fill-${tool}`}
          >
            <EditorIcon name={tool} size={18} />
          </ToolbarIconButton>
        ))}
        <ToolbarDivider />
        <ToolbarLabel>大小</ToolbarLabel>
        <Slider
          label="大小"
          min={min}
          max={max}
          value={size}
          onChange={setSize}
          data-testid="smart-fill-size"
          className="w-30 min-w-12"
        />
        <span className="w-8 text-xs text-muted">{size}</span>
        <ToolbarDivider />
        <ToolbarIconButton
          label="復原"
          // This mirrors the arrow, so that it points back.
          className="-scale-x-100"
          onClick={() => {
            // The mask changes before the parent is told, so `onUndone` already finds the new
            // strokes in the store.
            undo();
            onUndone();
          }}
          data-testid="smart-fill-undo"
        >
          <EditorIcon name="rotate-cw" size={16} />
        </ToolbarIconButton>
        <ToolbarIconButton
          label="清除"
          onClick={() => {
            clear();
            onUndone();
          }}
          data-testid="smart-fill-clear"
        >
          <EditorIcon name="trash" size={16} />
        </ToolbarIconButton>
      </div>
    </div>
  );
}
