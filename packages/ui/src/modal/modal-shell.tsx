import { cn } from '@velmora/core/look/cn';
import { inPlainSight } from '@velmora/core/text/plain-sight';
import { useUnsavedCard, type UnsavedCard } from '@velmora/hooks/shared/use-unsaved-card';
import { FocusScope } from 'radix-ui/internal';
import { useId, useRef, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { CARD_CLASS, FOOTER_CLASS, HEADER_CLASS, TITLE_CLASS } from './card-look';
import { DialogCloseButton } from './dialog-close-button';
import { ModalLayer } from './modal-layer';
import { useDialogsTurn } from './outer-dialog';
import { useDialogKeyboard } from './use-dialog-keyboard';

const SCROLL_KEYS = new Set([' ', 'ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End']);

export interface ModalShellProps extends UnsavedCard {
  /** With `hideHeader` a title in words still names the dialog to those who do not see it. */
  title?: ReactNode;
  /** Asks the owner to draw the dialog no longer. Escape and the × first ask about unsaved words. */
  onClose: () => void;
  widthClass?: string;
  hideHeader?: boolean;
  surfaceClass?: string;
  bodyClass?: string;
  /** The card is as tall as what it holds and the window scrolls it, for dialogs that read like a page. */
  windowScroll?: boolean;
  /** Off for a body that lays out scrolling parts of its own. */
  bodyScrolls?: boolean;
  /** For a card that only reads: nothing unfinished can be lost by a click beside it. */
  closesOnBackdrop?: boolean;
  /** Finds what the person goes on with once the dialog has closed. Without it the focus returns to the opener. */
  focusNext?: () => HTMLElement | null;
  footer?: ReactNode;
  children?: ReactNode;
}

/** The dialog: a card in the middle of the window, open for as long as it is drawn. */
export function ModalShell(props: ModalShellProps) {
  return useDialogsTurn() && <Shell {...props} />;
}

function Shell({
  title,
  onClose,
  widthClass = 'max-w-lg',
  hideHeader = false,
  surfaceClass = 'dark:bg-surface-2',
  bodyClass = 'p-4',
  windowScroll = false,
  bodyScrolls = true,
  closesOnBackdrop = false,
  focusNext,
  footer,
  children,
  unsaved,
  ownPath,
  knowsItsWords,
}: ModalShellProps) {
  const card = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const close = useUnsavedCard(card, { unsaved, ownPath, knowsItsWords }, onClose);
  const focus = useDialogKeyboard(card, close, focusNext);
  const titleId = useId();

  const cross = <DialogCloseButton onClose={close} />;
  const stuckClass = (edge: string) => windowScroll && cn('sticky z-20 bg-surface-2', surfaceClass, edge);

  return createPortal(
    <ModalLayer windowScroll={windowScroll} closesOnOutside={closesOnBackdrop} onClose={close}>
      <FocusScope.Root {...focus} asChild loop trapped ref={card}>
        {/* No `aria-modal`: some screen readers would then pass over the lists and menus that the card opens. */}
        <div
          role="dialog"
          aria-labelledby={hideHeader ? undefined : titleId}
          aria-label={hideHeader && typeof title === 'string' ? title : undefined}
          tabIndex={-1}
          // The keys scroll the element that has the focus. At first that is the card, so the focus moves on to its
          // body.
          onKeyDown={(event) => {
            if (event.target === event.currentTarget && SCROLL_KEYS.has(event.key)) {
              body.current?.focus({ preventScroll: true });
            }
          }}
          className={cn(
            CARD_CLASS,
            'relative w-full',
            windowScroll ? 'min-h-[80vh]' : 'max-h-[85vh] overflow-hidden',
            widthClass,
            surfaceClass,
          )}
        >
          {hideHeader ? (
            <div className={windowScroll ? 'sticky top-0 z-30 h-0' : undefined}>
              <div className="absolute top-3 right-3 z-10 flex">{cross}</div>
            </div>
          ) : (
            // Without a role: in a dialog on a dialog the page would have several of its own headers and footers.
            <header role="none" className={cn(HEADER_CLASS, 'pr-3', stuckClass('top-0 rounded-t-lg'))}>
              <h2 id={titleId} className={TITLE_CLASS}>
                {typeof title === 'string' ? inPlainSight(title) : title}
              </h2>
              {cross}
            </header>
          )}
          <div
            ref={body}
            tabIndex={-1}
            className={cn(
              'outline-none',
              windowScroll && 'grow',
              !windowScroll && (bodyScrolls ? 'min-h-0 overflow-y-auto' : 'flex min-h-0 flex-col'),
              bodyClass,
            )}
          >
            {children}
          </div>
          {footer && (
            <footer role="none" className={cn(FOOTER_CLASS, stuckClass('bottom-0 rounded-b-lg'))}>
              {footer}
            </footer>
          )}
        </div>
      </FocusScope.Root>
    </ModalLayer>,
    document.body,
  );
}
