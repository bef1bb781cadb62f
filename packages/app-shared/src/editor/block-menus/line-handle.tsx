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
/** Narrower and closer, for the small gutter of a phone. */
const GRIP_LOOK = { button: 'mr-0.5 w-6', gap: 'w-0.5' };

const WORDS = { grip: '操作區塊', plus: '新增區塊' };

export interface LineHandleProps {
  editor: Editor;
  chip: BlockChipStore;
  /** The element that the drag handle moves from block to block. */
  handle: HTMLElement;
  /** What a drag adds to the button. */
  chipProps: ComponentProps<'button'>;
  /** Always the grip, and only while the editor has the focus: for a host that draws the tool bar. */
  gripOnly: boolean;
  onOpen(event: MouseEvent): void;
}

/** The chip: the "+" or the grip in the left margin, beside one block. */
export function LineHandle({ editor, chip, handle, chipProps, gripOnly, onOpen }: LineHandleProps) {
  const icon = useStore(chip, ({ node }) => (gripOnly ? 'grip' : handleIconFor(node)));
  const isHidden = useEditorValue(editor, () => gripOnly && !editor.isFocused);
  const look = gripOnly ? GRIP_LOOK : CHIP_LOOK;
  useEffect(() => chip.pinAgain(), [chip, editor]);

  return createPortal(
    <Tooltip content={WORDS[icon]}>
      <button
        // The browser starts no drag from a press whose default is prevented.
        onMouseDown={chipProps.draggable ? undefined : keepFocus}
        {...chipProps}
        type="button"
        aria-label={WORDS[icon]}
        data-editor-line-handle=""
        className={cn(
          'group relative block h-7 rounded-md select-none [-webkit-touch-callout:none]',
          look.button,
          icon === 'grip' ? 'cursor-grab active:cursor-grabbing' : 'cursor-pointer',
          // A mouse press on the button takes the editor's focus, and must still end in a click.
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
        {/* Lets the pointer go from the block straight onto the chip. */}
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
