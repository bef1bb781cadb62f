import type { Editor } from '@tiptap/core';
import type { PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import { followDragBox, HIDDEN_BOX } from '@velmora/editor/content-editor/drag/follow-drag-box';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';

export interface BlockDragBoxProps {
  editor: Editor;
  root: HTMLElement;
  editable: boolean;
  pointerKind: PointerKind;
}

/**
 * The rectangle that is drawn with the mouse beside the text to select whole blocks. A move of the mouse renders only
 * this element.
 */
export function BlockDragBox({ editor, root, editable, pointerKind }: BlockDragBoxProps) {
  const [{ visible, ...place }, draw] = useState(HIDDEN_BOX);
  const { read: latest } = useLatest({ editable, pointerKind });

  useEffect(
    () =>
      followDragBox({
        editor,
        root,
        draw,
        isEditing: () => latest().editable,
        isTouch: () => latest().pointerKind.isTouch(),
      }),
    [editor, root, latest],
  );

  if (!visible) return null;
  return (
    <div
      data-editor-drag-box=""
      className="pointer-events-none absolute z-20 rounded-xs border border-primary/60 bg-primary/15"
      style={place}
    />
  );
}
