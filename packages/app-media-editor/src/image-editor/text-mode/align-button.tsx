/*
 * Shows the alignment of the paragraph where the selection starts, and switches to the next one at
 * each press. A press writes to the text editor and to the store, and the editor's transaction
 * then makes the button read its value again.
 */
import type { Editor } from '@tiptap/core';
import type { TextAlign } from '@velmora/core/media-editor/image-editor/layer';
import { textAlignOf } from '@velmora/core/media-editor/image-editor/text-runs';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';
import { ToolbarIconButton } from '../parts/toolbar-button';
import { keepFocusOf, type TextControlProps, useEditorValue } from './editor-value';

const ALIGNS = {
  left: { name: '靠左對齊', next: 'center' },
  center: { name: '置中對齊', next: 'right' },
  right: { name: '靠右對齊', next: 'left' },
} as const;

/** Each press switches to the next alignment. */
export function AlignButton({ editor }: TextControlProps) {
  const { store } = useEditor();
  // Without an alignment, the paragraph counts as left, so the first press centers it.
  const align = useEditorValue(editor, selectedAlign) ?? 'left';
  const { name, next } = ALIGNS[align];
  return (
    <ToolbarIconButton
      label={name}
      onMouseDown={keepFocusOf(editor)}
      onClick={() => {
        editor.view.focus();
        // All selected paragraphs get the same value: if the first is right and the second
        // centered, both become left.
        editor.commands.updateAttributes('paragraph', { textAlign: next });
        store.getState().setTextAlign(next);
      }}
    >
      <EditorIcon name={`align-${align}`} size={16} />
    </ToolbarIconButton>
  );
}

function selectedAlign({ state }: Editor): TextAlign | null {
  return textAlignOf(state.selection.$from.parent.attrs.textAlign);
}
