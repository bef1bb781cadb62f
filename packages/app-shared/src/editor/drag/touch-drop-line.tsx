/*
 * Shows the drop position of a touch drag as a thin line that lets pointer events through.
 */
import type { DropLineBox } from '@velmora/editor/content-editor/drag/touch-block-drop';

export function TouchDropLine({ box }: { box: DropLineBox }) {
  return (
    <div
      aria-hidden
      data-editor-touch-drop-line=""
      className="editor-dropcursor pointer-events-none absolute z-20 h-0.5"
      style={box}
    />
  );
}
