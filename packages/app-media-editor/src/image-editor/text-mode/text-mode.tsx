/*
 * Shows the controls for font, size, colour, marks and alignment, which all work on the one editor
 * from the provider. Whether they are visible is decided separately, by textToolbarLayerId in the
 * store.
 */
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useEditor } from '../editor-context';
import { EditorToolbar, ToolbarDivider } from '../parts/editor-toolbar';
import { AlignButton } from './align-button';
import { FontFamilyPick } from './font-family-pick';
import { FontSizeInput } from './font-size-input';
import { MarkButton } from './mark-button';
import { TextColourPick } from './text-colour-pick';
import { useTextEditor } from './text-editor-provider';

/** The toolbar for the styles of text. */
export function TextMode() {
  const { store } = useEditor();
  // Passed on as a property instead of unmounting the toolbar here, so that it can fade out.
  const isShown = useImageEditorStore(store, (state) => state.textToolbarLayerId !== null);
  const editor = useTextEditor()?.editor;
  // Until there is an editor, the controls have nothing to work on.
  if (!editor) return null;
  return (
    <EditorToolbar show={isShown}>
      <FontFamilyPick editor={editor} />
      <FontSizeInput editor={editor} />
      <ToolbarDivider />
      <TextColourPick editor={editor} />
      <ToolbarDivider />
      <MarkButton editor={editor} mark="bold" />
      <MarkButton editor={editor} mark="italic" />
      <MarkButton editor={editor} mark="underline" />
      <ToolbarDivider />
      <AlignButton editor={editor} />
    </EditorToolbar>
  );
}
