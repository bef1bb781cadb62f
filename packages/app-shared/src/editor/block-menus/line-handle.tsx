import type { Editor } from '@tiptap/core';
import { cn } from '@velmora/core/look/cn';
import { handleIconFor } from '@velmora/editor/content-editor/block-commands';
import type { BlockChipStore } from '@velmora/editor/content-editor/block-menus/block-chip-store';
import { Icon } from '@velmora/ui/button/icon';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useEffect, type ComponentProps, type MouseEvent } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { keepFocus } from '../keep-focus';
import { useEditorValue } from '../use-editor-value';

const CHIP_LOOK = { button: 'mr-1.5 w-7', gap: 'w-1.5' };
/** The look for `gripOnly`. The button is narrower and closer to the text, because the margin of a phone is small. */
const GRIP_LOOK = { button: 'mr-0.5 w-6', gap: 'w-0.5' };

const WORDS = { grip: '操作區塊', plus: '新增區塊' };

export interface LineHandleProps {
  editor: Editor;
  chip: BlockChipStore;
  /** The element that the drag handle moves to the current block. */
  handle: HTMLElement;
  /** The props that make the button draggable. */
  chipProps: ComponentProps<'button'>;
  /** Shows only the grip, and only while the editor has the focus. It is for a host with its own toolbar. */
  gripOnly: boolean;
  onOpen(event: MouseEvent): void;
}

/** The "+" or the grip in the left margin beside one block. Both are called "the chip". */
export function LineHandle({ editor, chip, handle, chipProps, gripOnly, onOpen }: LineHandleProps) {
  const icon = useStore(chip, ({ node }) => (gripOnly ? 'grip' : handleIconFor(node)));
  const isHidden = useEditorValue(editor, () => gripOnly && !editor.isFocused);
  const look = gripOnly ? GRIP_LOOK : CHIP_LOOK;
  useEffect(() => chip.pinAgain(), [chip, editor]);

  return createPortal(
    <Tooltip content={WORDS[icon]}>
      <button
        // The browser does not start a drag if the default of the press is prevented.
        onMouseDown={chipProps.draggable ? undefined : keepFocus}
        {...chipProps}
        type="button"
        aria-label={WORDS[icon]}
        data-editor-line-handle=""
        className={cn(
          'group relative block h-7 rounded-md select-none [-webkit-touch-callout:none]',
          look.button,
          icon === 'grip' ? 'cursor-grab active:cursor-grabbing' : 'cursor-pointer',
          // A press on the button takes the focus from the editor, which hides the button. It must stay visible while
          // it is pressed, so that the press still becomes a click.
          isHidden && 'invisible active:visible',
        )}
        onClick={onOpen}
        onDragStartCapture={chip.onDragStart}
        onDragEnd={chip.onDragEnd}
      >
        <Icon
          name={icon}
          className="flex size-full rounded-md text-base text-muted transition duration-150 group-hover:scale-110 group-hover:bg-primary-wash group-hover:text-primary-ink group-active:scale-95"
        />
        {/* Covers the gap, so that the pointer can move from the block to the button. */}
        <span
          aria-hidden
          data-editor-line-handle-gap=""
          className={cn('absolute inset-y-0 left-full', look.gap)}
        />
      </button>
    </Tooltip>,
    handle,
  );
}
