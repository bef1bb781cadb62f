import { type EditorIconName, editorIconMarkup } from './editor-icon-markup';

export interface EditorIconProps {
  name: EditorIconName;
  /** Pixels; 24 by default. */
  size?: number;
  /** The colour of the words around it by default. */
  color?: string;
}

/** An icon of the image editor's own set. */
export function EditorIcon({ name, size, color }: EditorIconProps) {
  return (
    <span
      className="inline-flex items-center justify-center leading-none"
      // Fixed drawings of our own, never words from people.
      dangerouslySetInnerHTML={{ __html: editorIconMarkup(name, size, color) }}
    />
  );
}
