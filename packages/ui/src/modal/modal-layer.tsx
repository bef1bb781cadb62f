import { cn } from '@velmora/core/look/cn';
import { lockPageScroll } from '@velmora/core/web/page-scroll-lock';
import { DismissableLayer } from 'radix-ui/internal';
import { useLayoutEffect, useRef, type MouseEvent, type ReactNode, type SyntheticEvent } from 'react';
import { BACKDROP_CLASS, LAYER_CLASS } from './card-look';
import { OuterDialog } from './outer-dialog';

export interface ModalLayerProps {
  /** Scrolls the whole layer, and not the content of the card. */
  windowScroll?: boolean;
  closesOnOutside?: boolean;
  onClose?: () => void;
  children: ReactNode;
}

/** The layer below a dialog's card. It must be rendered at the end of the document's body. */
export function ModalLayer({
  windowScroll = false,
  closesOnOutside = false,
  onClose,
  children,
}: ModalLayerProps) {
  const isPressedOutside = useRef(false);

  // This runs before the first paint, because a second scroll bar would otherwise flash.
  useLayoutEffect(() => {
    if (windowScroll) return lockPageScroll();
  }, [windowScroll]);

  // If text is selected from inside of the card to outside of it, the browser also sends a click to this layer.
  const outside = {
    onMouseDown(event: MouseEvent) {
      isPressedOutside.current = event.target === event.currentTarget;
    },
    onClick(event: MouseEvent) {
      const isOutside = isPressedOutside.current && event.target === event.currentTarget;
      isPressedOutside.current = false;
      if (isOutside && closesOnOutside) onClose?.();
    },
  };

  return (
    // With Radix's layer, the pointer and Escape belong to this dialog and not to an older one below.
    <DismissableLayer.Root
      className={cn(
        LAYER_CLASS,
        // The card must not move sideways when the content of another tab needs the scroll bar.
        windowScroll && 'overflow-y-auto overscroll-contain [scrollbar-gutter:stable]',
      )}
    >
      <div {...outside} className={cn(LAYER_CLASS, BACKDROP_CLASS, 'z-0')} />
      <div
        {...outside}
        {...(windowScroll && { onPointerDownCapture: holdTop, onKeyDownCapture: holdTop })}
        className={cn(
          'relative z-10 flex items-center justify-center p-4',
          windowScroll ? 'min-h-full' : 'h-full',
        )}
      >
        <OuterDialog>{children}</OuterDialog>
      </div>
    </DismissableLayer.Root>
  );
}

/**
 * A card that grows stays centred only until the person does something in it. Else each new line of a text would move the
 * lines above it up.
 */
function holdTop({ currentTarget: box }: SyntheticEvent<HTMLElement>): void {
  const { offsetTop } = box.firstElementChild as HTMLElement;
  // In `vh`, the distance is still right after the height of the window has changed.
  Object.assign(box.style, { alignItems: 'flex-start', paddingTop: `${(100 * offsetTop) / innerHeight}vh` });
}
