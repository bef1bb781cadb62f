import { type EditorIconName, editorIconMarkup } from './editor-icon-markup';

export interface EditorIconProps {
  name: EditorIconName;
  /** In pixels. The default is 24. */
  size?: number;
  /** The default is the text colour. */
  color?: string;
}

/** An icon from the image editor's own set. */
export function EditorIcon({ name, size, color }: EditorIconProps) {
  return (
    <span
      className="inline-flex items-center justify-center leading-none"
      // These are the program's own drawings, never text from people.
      dangerouslySetInnerHTML={{ __html: editorIconMarkup(name, size, color) }}
    />
  );
}
