import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useUnsavedCard, type UnsavedCard } from '@velmora/hooks/shared/use-unsaved-card';
import { FocusScope } from 'radix-ui/internal';
import { useId, useRef, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { CARD_CLASS, FOOTER_CLASS, HEADER_CLASS, TITLE_CLASS } from './card-look';
import { DialogCloseButton } from './dialog-close-button';
import { ModalLayer } from './modal-layer';
import { useMayRenderDialog } from './outer-dialog';
import { useDialogKeyboard } from './use-dialog-keyboard';
import { useFocusAfterSave } from './use-focus-after-save';

const SCROLL_KEYS = new Set([' ', 'ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End']);

export interface ModalShellProps extends UnsavedCard {
  /** With `hideHeader`, a title that is a text is still the dialog's name for screen readers. */
  title?: ReactNode;
  /**
   * Must unmount the dialog. If the person closes it while it has unsaved text, they are asked first, and this is only
   * called if they agree.
   */
  onClose: () => void;
  widthClass?: string;
  hideHeader?: boolean;
  surfaceClass?: string;
  bodyClass?: string;
  /** The card is as tall as its content and the window scrolls it. For dialogs that look like a page. */
  windowScroll?: boolean;
  /** False if the content has its own scrolling parts. */
  bodyScrolls?: boolean;
  /**
   * True during a save after which the dialog closes. The body is inert meanwhile, because anything typed then would be
   * lost.
   */
  saving?: boolean;
  /**
   * True while the dialog cannot be closed, because the page must be told what its save has made. Escape and × then do
   * nothing.
   */
  staysOpen?: boolean;
  /** True if the save opens a place to write in, for which the caller uses `openToWrite`. */
  opensPlace?: boolean;
  /** If true, a click outside closes the dialog. Only for dialogs without input that could be lost. */
  closesOnBackdrop?: boolean;
  /** False if the dialog is mostly read. It then has the focus itself, and not its first text box. */
  writesAtOnce?: boolean;
  /** Returns the element that gets the focus when the dialog has closed. The default is the one that opened it. */
  focusNext?: () => HTMLElement | null;
  footer?: ReactNode;
  children?: ReactNode;
}

/** A dialog: a card in the middle of the window. It is open while it is mounted. */
export function ModalShell(props: ModalShellProps) {
  return useMayRenderDialog() && <Shell {...props} />;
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
  saving = false,
  staysOpen = false,
  opensPlace = false,
  closesOnBackdrop = false,
  writesAtOnce = true,
  focusNext,
  footer,
  children,
  unsaved,
  ownPath,
  handlesTypedText,
}: ModalShellProps) {
  const card = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const closeCard = useUnsavedCard(card, { unsaved, ownPath, handlesTypedText }, onClose);
  const close = () => {
    if (!staysOpen) closeCard();
  };
  const focus = useDialogKeyboard(card, close, { next: focusNext, writesAtOnce });
  const titleId = useId();
  useFocusAfterSave(body, saving, opensPlace);

  const cross = <DialogCloseButton onClose={close} />;
  const stuckClass = (edge: string) => windowScroll && cn('sticky z-20 bg-surface-2', surfaceClass, edge);

  return createPortal(
    <ModalLayer windowScroll={windowScroll} closesOnOutside={closesOnBackdrop} onClose={close}>
      <FocusScope.Root {...focus} asChild loop trapped ref={card}>
        {/* There is no `aria-modal`, because some screen readers would then skip the lists and menus that the card
            opens. */}
        <div
          role="dialog"
          aria-labelledby={hideHeader ? undefined : titleId}
          aria-label={hideHeader && typeof title === 'string' ? title : undefined}
          tabIndex={-1}
          // The keys scroll the focused element. At first that is the card, so the focus moves to its body.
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
            // The role is removed, because the page would otherwise have several headers and footers if dialogs are
            // above each other.
            <header role="none" className={cn(HEADER_CLASS, 'pr-3', stuckClass('top-0 rounded-t-lg'))}>
              <h2 id={titleId} className={TITLE_CLASS}>
                {typeof title === 'string' ? toVisibleText(title) : title}
              </h2>
              {cross}
            </header>
          )}
          <div
            ref={body}
            tabIndex={-1}
            inert={saving}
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
