/*
 * Shows text formats in a bar that floats at the selection. `BubbleToolbar` decides whether the
 * bar exists at all, and `Bar` draws the buttons and hands its element to `followSelection`, which
 * writes the position straight into the element's style. Because `Bar` is mounted only while it is
 * wanted, its listeners exist only during that time. Each button reads its own pressed state from
 * the editor, so it can change without the rest of the bar.
 */
import { posToDOMRect, type Editor } from '@tiptap/core';
import { cn } from '@velmora/core/look/cn';
import { POPUP_MOTION_CLASS } from '@velmora/core/form/popup-look';
import {
  FORMAT_BUTTONS,
  runFormat,
  isToolbarShown,
  isFormatActive,
  type FormatButton,
} from '@velmora/editor/content-editor/format-commands';
import type { AskForAddress } from '@velmora/editor/content-editor/link-commands';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { Fragment, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { keepFocus } from '../keep-focus';
import { placeBox } from '../place-box';
import { useEditorValue } from '../use-editor-value';

export interface BubbleToolbarProps {
  editor: Editor;
  editable: boolean;
  askForAddress: AskForAddress;
}

/** The floating toolbar with text formats above selected text. */
export function BubbleToolbar({ editor, editable, askForAddress }: BubbleToolbarProps) {
  // The focus is part of the value, so the bar also goes away when the person leaves the editor
  // with text still selected.
  const isWanted = useEditorValue(editor, () => editor.isFocused && isToolbarShown(editor, editable));
  const isSelecting = useIsSelecting(editor);
  return isWanted && !isSelecting && <Bar editor={editor} askForAddress={askForAddress} />;
}

function Bar({ editor, askForAddress }: Omit<BubbleToolbarProps, 'editable'>) {
  const box = useRef<HTMLDivElement>(null);
  // The element exists once this effect runs, so `box.current` is set. The function that
  // `followSelection` returns becomes the cleanup of the effect.
  useLayoutEffect(() => followSelection(editor, box.current!), [editor]);
  return (
    <div
      ref={box}
      role="toolbar"
      aria-label="文字格式"
      // This is above the sticky bars around an editor, whose `z-index` is 20.
      className={cn(
        'fixed z-30 flex w-max items-center gap-0.5 rounded-md border border-line bg-surface-2 p-1 shadow-lg',
        POPUP_MOTION_CLASS,
      )}
      onMouseDown={keepFocus}
    >
      {FORMAT_BUTTONS.map((button, index) => (
        <Fragment key={button.kind}>
          {index > 0 && FORMAT_BUTTONS[index - 1]!.group !== button.group && (
            <span aria-hidden className="mx-0.5 h-5 w-px bg-line" />
          )}
          <ToolbarButton
            editor={editor}
            button={button}
            onPress={() => runFormat(editor, button.kind, askForAddress)}
          />
        </Fragment>
      ))}
    </div>
  );
}

/** The toolbar is hidden while the mouse is still selecting, because it would jump and get under the pointer. */
function useIsSelecting(editor: Editor): boolean {
  const [isSelecting, setIsSelecting] = useState(false);
  useEffect(() => {
    const stop = new AbortController();
    const listening = { capture: true, signal: stop.signal };
    // Only the main button (0) starts a selection. Capturing lets this run even if a handler
    // inside the editor stops the event.
    editor.view.dom.addEventListener('mousedown', ({ button }) => setIsSelecting(button === 0), listening);
    // The mouse can be released outside the editor, so the window is watched. A drag of selected
    // text ends with `dragend` and no `mouseup`, and without it the bar would stay hidden.
    for (const end of ['mouseup', 'dragend', 'keydown']) {
      window.addEventListener(end, () => setIsSelecting(false), listening);
    }
    return () => stop.abort();
  }, [editor]);
  return isSelecting;
}

/** Moves the element directly, so that a longer selection or a scroll renders nothing. */
function followSelection(editor: Editor, box: HTMLElement): () => void {
  const pane = scrollableAncestor(editor.view.dom);
  // This does nothing until the first placing, so `place` and the cleanup can call it without a
  // check.
  let cancelPlacing = () => {};

  function place(): void {
    const { from, to } = editor.state.selection;
    const selectedText = posToDOMRect(editor.view, from, to);
    const visibleArea = pane?.getBoundingClientRect() ?? { top: 0, bottom: innerHeight };
    // The bar is hidden only when the selected text is wholly outside the visible area. If the
    // area is 100 to 500, text that ends at 90 hides it, and text that ends at 110 does not.
    const visibility =
      selectedText.bottom < visibleArea.top || selectedText.top > visibleArea.bottom ? 'hidden' : '';
    // The previous placing is cancelled first, so that at most one is current and an older
    // position cannot overwrite a newer one.
    cancelPlacing();
    cancelPlacing = placeBox([{ getBoundingClientRect: () => selectedText }, box, 'top-start'], (left, top) =>
      Object.assign(box.style, { left: `${left}px`, top: `${top}px`, visibility }),
    );
  }

  const stop = new AbortController();
  // Scroll events of an element do not bubble, but the window sees them in the capture phase, so a
  // scroll in a pane around the editor is noticed too.
  window.addEventListener('scroll', place, { capture: true, signal: stop.signal });
  window.addEventListener('resize', place, { signal: stop.signal });
  // A change of the text can move or widen the selected words without a new selection, so both
  // events are needed.
  editor.on('selectionUpdate', place).on('update', place);
  place();
  return () => {
    stop.abort();
    editor.off('selectionUpdate', place).off('update', place);
    cancelPlacing();
  };
}

export interface ToolbarButtonProps {
  editor: Editor;
  button: FormatButton;
  onPress(): void;
}

export function ToolbarButton({ editor, button: { kind, label, icon }, onPress }: ToolbarButtonProps) {
  // The link button has no pressed state, because pressing it asks for an address instead of
  // switching a format. Passing `undefined` leaves the attribute out, while `false` would announce
  // a switch that is off.
  const isActive = useEditorValue(editor, () => isFormatActive(editor, kind));
  return (
    <Tooltip content={label}>
      <IconButton label={label} aria-pressed={kind === 'link' ? undefined : isActive} onClick={onPress}>
        <Icon name={icon} />
      </IconButton>
    </Tooltip>
  );
}
