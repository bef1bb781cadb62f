import { cn } from '@velmora/core/look/cn';
import { CARD_CLASS, FOOTER_ANCHOR_CLASS } from '@velmora/ui/modal/card-look';
import { DialogCloseButton } from '@velmora/ui/modal/dialog-close-button';
import { DialogFocusScope } from '@velmora/ui/modal/dialog-focus-scope';
import { ModalLayer } from '@velmora/ui/modal/modal-layer';
import type { ComponentProps, ReactNode, Ref } from 'react';
import { createPortal } from 'react-dom';

export interface RowModalFrameProps extends Omit<ComponentProps<'div'>, 'title' | 'ref'> {
  /** Shown at the start of the header. */
  title?: ReactNode;
  /** Shown between the title and the × button. */
  headerEnd?: ReactNode;
  footer?: ReactNode;
  onClose: () => void;
  cardRef?: Ref<HTMLDivElement>;
}

const BAR_CLASS = 'sticky z-20 flex shrink-0 items-center gap-3 bg-surface-2';

/**
 * The dialog in which a row is read and edited. It grows with the row, and the whole window scrolls. It is added at the
 * end of the document's body, so a dialog that opens later is above it. Its owner must handle Escape.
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
  // These are no `header` and `footer` elements, because a dialog above has its own, and a page may have only one of
  // each.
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
            {/* The height is that of a line of the title. */}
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
