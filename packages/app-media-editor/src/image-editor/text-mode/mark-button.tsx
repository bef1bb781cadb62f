/*
 * Toggles one mark of the selected text and shows whether it is active. The keys of `MARKS` are
 * also the mark names passed to the editor, so each needs a mark of that name there.
 */
import { ToolbarIconButton } from '../parts/toolbar-button';
import { keepFocusOf, type TextControlProps, useEditorValue } from './editor-value';

const MARKS = {
  bold: { word: '粗體', letter: 'B', className: 'font-bold' },
  italic: { word: '斜體', letter: 'I', className: 'font-serif italic' },
  underline: { word: '底線', letter: 'U', className: 'underline' },
};

export function MarkButton({ editor, mark }: TextControlProps & { mark: keyof typeof MARKS }) {
  const isActive = useEditorValue(editor, () => editor.isActive(mark));
  const { word, letter, className } = MARKS[mark];
  return (
    <ToolbarIconButton
      label={word}
      active={isActive}
      aria-pressed={isActive}
      onMouseDown={keepFocusOf(editor)}
      onClick={() => {
        // During a composition, the mouse press has taken the focus from the text, so it is given
        // back first.
        editor.view.focus();
        editor.commands.toggleMark(mark);
      }}
    >
      <span className={className}>{letter}</span>
    </ToolbarIconButton>
  );
}
