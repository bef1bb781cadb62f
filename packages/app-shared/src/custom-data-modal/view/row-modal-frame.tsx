import { cn } from '@velmora/core/look/cn';
import { CARD_CLASS, FOOTER_ANCHOR_CLASS } from '@velmora/ui/modal/card-look';
import { DialogCloseButton } from '@velmora/ui/modal/dialog-close-button';
import { DialogFocusScope } from '@velmora/ui/modal/dialog-focus-scope';
import { ModalLayer } from '@velmora/ui/modal/modal-layer';
import type { ComponentProps, ReactNode, Ref } from 'react';
import { createPortal } from 'react-dom';

export interface RowModalFrameProps extends Omit<ComponentProps<'div'>, 'title' | 'ref'> {
  /** What the header shows at its start. */
  title?: ReactNode;
  /** Stands between the title and the ×. */
  headerEnd?: ReactNode;
  footer?: ReactNode;
  onClose: () => void;
  cardRef?: Ref<HTMLDivElement>;
}

const BAR_CLASS = 'sticky z-20 flex shrink-0 items-center gap-3 bg-surface-2';

/**
 * The card on which a row is read and edited. It grows with the row, and the window scrolls it. Each one lies at the
 * end of the page's body, so a box that opens later covers those before it. Escape is left to the card's owner.
 */
export function RowModalFrame({
  title,
  headerEnd,
  footer,
  onClose,
  cardRef,
  className,
  children,
  ...rest
}: RowModalFrameProps) {
  // No `header` and `footer`: a dialog over the card has its own, and a page has only one of each.
  return createPortal(
    <ModalLayer windowScroll>
      <DialogFocusScope>
        <div
          role="dialog"
          {...rest}
          ref={cardRef}
          tabIndex={-1}
          className={cn(CARD_CLASS, 'min-h-[80vh] w-full max-w-5xl', className)}
        >
          <div className={cn(BAR_CLASS, 'top-0 items-start rounded-t-lg py-4 pr-4 pl-2')}>
            {title}
            {/* As high as a line of the title. */}
            <div className="ml-auto flex h-10 shrink-0 items-center gap-3">
              {headerEnd}
              <DialogCloseButton onClose={onClose} />
            </div>
          </div>
          <div className="flex grow flex-col px-4 pb-8 lg:pr-16">{children}</div>
          {footer && (
            <div
              className={cn(
                BAR_CLASS,
                FOOTER_ANCHOR_CLASS,
                'bottom-0 min-h-12 rounded-b-lg border-t border-line px-4 py-2',
              )}
            >
              {footer}
            </div>
          )}
        </div>
      </DialogFocusScope>
    </ModalLayer>,
    document.body,
  );
}
