import { cn } from '@velmora/core/look/cn';
import { holdPageStill } from '@velmora/core/web/page-hold';
import { DismissableLayer } from 'radix-ui/internal';
import { useLayoutEffect, useRef, type MouseEvent, type ReactNode } from 'react';
import { BACKDROP_CLASS, LAYER_CLASS } from './card-look';
import { OuterDialog } from './outer-dialog';

export interface ModalLayerProps {
  /** The layer scrolls the card as a page of its own, in place of a card that scrolls inside itself. */
  windowScroll?: boolean;
  closesOnOutside?: boolean;
  onClose?: () => void;
  children: ReactNode;
}

/** What lies under a dialog's card. Its user lays it at the end of the page's body. */
export function ModalLayer({
  windowScroll = false,
  closesOnOutside = false,
  onClose,
  children,
}: ModalLayerProps) {
  const isPressedOutside = useRef(false);

  // Before the layer is seen, or a second scroll bar would flash beside its own.
  useLayoutEffect(() => {
    if (windowScroll) return holdPageStill();
  }, [windowScroll]);

  // Words selected from inside the card to beyond its edge end in a click out here, too.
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
    // As one of Radix's layers it takes the pointer and Escape from the older ones, such as an open question.
    <DismissableLayer.Root
      className={cn(
        LAYER_CLASS,
        // The card must not move sideways when another tab of it needs the scroll bar.
        windowScroll && 'overflow-y-auto overscroll-contain [scrollbar-gutter:stable]',
      )}
    >
      <div {...outside} className={cn(LAYER_CLASS, BACKDROP_CLASS, 'z-0')} />
      <div
        {...outside}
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
