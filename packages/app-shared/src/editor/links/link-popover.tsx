/*
 * Draws the small form for one link: an input with its address and buttons to open, copy or remove
 * it. The typed text lives here as a draft, and the document changes only when Enter passes it to
 * `onApply` or the last button calls `onRemove`. Entering and leaving the popup is reported to the
 * caller, which decides when it closes.
 */
import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS } from '@velmora/core/form/box-look';
import type { IconName } from '@velmora/core/look/icons';
import { replaceHiddenCharacters } from '@velmora/core/text/visible-text';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { useEscapeCapture } from '@velmora/hooks/shared/use-escape-capture';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { MENU_BOX_CLASS } from '@velmora/ui/menu/dropdown-menu-look';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useRef, useState, type Ref } from 'react';
import { keepFocus } from '../keep-focus';

export interface LinkPopoverProps {
  ref: Ref<HTMLDivElement>;
  left: number;
  top: number;
  url: string;
  /**
   * Gets the text as it was typed; completing it to an address is left to the caller.
   */
  onApply(text: string): void;
  onOpen(text: string): void;
  onRemove(): void;
  onClose(): void;
  /** Called when the pointer enters the popup. */
  onKeep(): void;
  /** Called when the pointer or the focus leaves the popup. */
  onLeave(): void;
}

/** This popup is not in a portal, because a dialog around the editor would take the focus from the popup's input. */
export function LinkPopover(props: LinkPopoverProps) {
  const { ref, left, top, url, onApply, onOpen, onRemove, onClose, onKeep, onLeave } = props;
  // `url` is read on mount only, so a later change does not overwrite the draft. `LinkHover` uses
  // the address as the key, so a link with another address gets a fresh popup.
  const [text, setText] = useState(() => replaceHiddenCharacters(url, encodeURIComponent));
  const input = useRef<HTMLInputElement>(null);
  const { copy, justCopied } = useCopy();
  // Escape closes the popup only while its input has the focus.
  useEscapeCapture(
    () => input.current,
    onClose,
    () => document.activeElement === input.current,
  );

  return (
    <div
      ref={ref}
      data-editor-link-popover=""
      className={cn(MENU_BOX_CLASS, 'fixed flex w-max items-center gap-0.5 p-1')}
      style={{ left, top }}
      onMouseEnter={onKeep}
      onMouseLeave={onLeave}
    >
      <input
        ref={input}
        type="text"
        aria-label="連結網址"
        placeholder="貼上連結"
        spellCheck={false}
        className={cn(BOX_CLASS, 'mr-0.5 h-7 w-56 px-2 py-0')}
        value={text}
        onChange={(event) => setText(event.target.value)}
        onBlur={onLeave}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          // Keeps Enter from submitting a form around the editor, also when the key belongs to an
          // input method.
          event.preventDefault();
          // An Enter that confirms a word in an input method does not apply the unfinished
          // address.
          if (!isImeKey(event.nativeEvent)) onApply(text);
        }}
      />
      <LinkButton label="開啟連結" icon="external" onClick={() => onOpen(text)} />
      <LinkButton label="複製連結" icon={justCopied() ? 'check' : 'copy'} onClick={() => void copy(text)} />
      <LinkButton label="移除連結" icon="unlink" onClick={onRemove} />
    </div>
  );
}

/**
 * Pressing the mouse on a button leaves the focus where it is. Without that, the input would blur
 * and call `onLeave` before the click arrives.
 */
function LinkButton({ label, icon, onClick }: { label: string; icon: IconName; onClick(): void }) {
  return (
    <Tooltip content={label}>
      <IconButton label={label} onMouseDown={keepFocus} onClick={onClick}>
        <Icon name={icon} />
      </IconButton>
    </Tooltip>
  );
}
