/*
 * Draws one picture of a list in a portal on the document body, with a close button, arrows and a
 * caption. It keeps no state of its own: keys, buttons and clicks call the caller's callbacks, and
 * the picture changes or disappears when the caller passes a new `index` or stops rendering it.
 * One ref to the backdrop ties together the layer, the keyboard handling and the focus trap.
 */
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import { useCloseWithPage } from '@velmora/hooks/shared/use-close-with-page';
import { useLayer } from '@velmora/hooks/shared/use-layer';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { FocusScope } from 'radix-ui/internal';
import { useRef } from 'react';
import { createPortal } from 'react-dom';
import { ConversationIcon, type ConversationIconName } from '../conversation-icon';

export interface ImageLightboxProps {
  pics: readonly { url: string; name: string }[];
  /**
   * Counts from zero. With three pictures, index 0 shows "1 / 3" and no left arrow, and index 2
   * shows "3 / 3" and no right arrow.
   */
  index: number;
  onClose: () => void;
  /** The arrow keys also call these at the first and the last picture. The caller decides what happens then. */
  onPrevious: () => void;
  onNext: () => void;
}

/** Shows one of several pictures over the whole window. */
export function ImageLightbox({ pics, index, onClose, onPrevious, onNext }: ImageLightboxProps) {
  const backdrop = useRef<HTMLDivElement>(null);

  useLayer(backdrop);
  useCloseWithPage(onClose);
  // `within` is a function because the ref is still null during the first render, so the element
  // must be looked up later.
  usePageKeys(
    (event) => {
      if (event.key === 'ArrowLeft') onPrevious();
      if (event.key === 'ArrowRight') onNext();
      // Arrow keys end here too, after their callback. Only an Escape that `isFreeEscape` accepts
      // gets its default action cancelled and closes the lightbox.
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      onClose();
    },
    { within: () => backdrop.current },
  );

  // An index outside the list, or an empty list, renders nothing. This return must stay below the
  // hooks, because React needs them to run in the same order on every render.
  const picture = pics[index];
  if (!picture) return null;
  return createPortal(
    <FocusScope.Root
      asChild
      loop
      trapped
      ref={backdrop}
      onMountAutoFocus={(event) => {
        // Without this, the focus scope would focus its first button, which is the close button.
        // The dialog itself takes the focus instead.
        event.preventDefault();
        backdrop.current?.focus();
      }}
    >
      <div
        role="dialog"
        aria-label={picture.name}
        className="pointer-events-auto fixed inset-x-0 top-title-bar bottom-0 z-100 flex items-center justify-center bg-black/80 text-white transition-opacity duration-180 outline-none starting:opacity-0"
        onClick={(event) => event.target === event.currentTarget && onClose()}
      >
        <img
          src={picture.url}
          alt={picture.name}
          draggable={false}
          className="max-h-[85vh] max-w-[90vw] rounded-lg object-contain select-none"
        />
        <RoundButton label="關閉 (Esc)" icon="close" className="top-4 right-4" onPress={onClose} />
        {index > 0 && (
          <RoundButton label="上一張" icon="chevron-left" className="left-4" onPress={onPrevious} />
        )}
        {index < pics.length - 1 && (
          <RoundButton label="下一張" icon="chevron-right" className="right-4" onPress={onNext} />
        )}
        <p className="absolute bottom-4 flex max-w-[80vw] gap-3 rounded-full bg-black/60 px-4 py-1.5 text-sm">
          <span className="truncate">{toVisibleText(picture.name)}</span>
          {pics.length > 1 && (
            <span className="shrink-0 text-white/70">{`${index + 1} / ${pics.length}`}</span>
          )}
        </p>
      </div>
    </FocusScope.Root>,
    document.body,
  );
}

interface RoundButtonProps {
  label: string;
  icon: ConversationIconName;
  /**
   * Places the button within the dialog. The arrows set only a side, and the dialog's
   * `items-center` centres them vertically.
   */
  className: string;
  onPress: () => void;
}

function RoundButton({ label, icon, className, onPress }: RoundButtonProps) {
  return (
    <Tooltip content={label}>
      <button
        type="button"
        aria-label={label}
        className={cn(
          'absolute flex size-10 cursor-pointer items-center justify-center rounded-full bg-black/60 outline-white transition-colors hover:bg-black',
          className,
        )}
        onClick={() => onPress()}
      >
        <ConversationIcon name={icon} size="5" />
      </button>
    </Tooltip>
  );
}
