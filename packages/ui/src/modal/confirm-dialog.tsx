import { cn } from '@velmora/core/look/cn';
import { toFoldedText } from '@velmora/core/text/visible-text';
import { useCloseWithPage } from '@velmora/hooks/shared/use-close-with-page';
import { useDialogFocus } from '@velmora/hooks/shared/use-dialog-focus';
import { AlertDialog } from 'radix-ui';
import { useLayoutEffect, useRef, type FocusEvent, type ReactNode, type RefObject } from 'react';
import { Button } from '../button/button';
import { StatusText } from '../form/status-text';
import {
  BACKDROP_CLASS,
  CARD_CLASS,
  FOOTER_CLASS,
  HEADER_CLASS,
  LAYER_CLASS,
  TITLE_CLASS,
} from './card-look';
import { OuterDialog, useMayRenderDialog } from './outer-dialog';

export interface ConfirmDialogProps extends QuestionProps {
  /** Only the owner changes this. If a request fails, the dialog stays open and shows `error`. */
  open: boolean;
}

interface QuestionProps {
  title: string;
  message?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  /** True if the action deletes something. */
  danger?: boolean;
  /** True during a request. Nothing can be pressed then. */
  busy?: boolean;
  /** If true, Escape does not close the dialog, and one of the buttons must be pressed. */
  mustAnswer?: boolean;
  /** If true, the confirm button has the focus at first, and not the cancel button. */
  startsOnConfirm?: boolean;
  confirmDisabled?: boolean;
  error?: string | null;
  onConfirm: () => void;
  onCancel: () => void;
  children?: ReactNode;
  testId?: string;
  messageTestId?: string;
  confirmTestId?: string;
  cancelTestId?: string;
  errorTestId?: string;
}

/** A dialog with a question and two answers. */
export function ConfirmDialog({ open, ...question }: ConfirmDialogProps) {
  const { busy = false, onCancel } = question;
  const isItsTurn = useMayRenderDialog();
  return (
    <AlertDialog.Root open={open} onOpenChange={(next) => !next && !busy && onCancel()}>
      {open && isItsTurn && <Question {...question} />}
    </AlertDialog.Root>
  );
}

function Question({
  title,
  message,
  confirmLabel = '確定',
  cancelLabel = '取消',
  danger = false,
  busy = false,
  mustAnswer = false,
  startsOnConfirm = false,
  confirmDisabled = false,
  error,
  onConfirm,
  onCancel,
  children,
  testId,
  messageTestId,
  confirmTestId,
  cancelTestId,
  errorTestId,
}: QuestionProps) {
  const card = useRef<HTMLDivElement>(null);
  const confirm = useRef<HTMLButtonElement>(null);
  const cancel = useRef<HTMLButtonElement>(null);
  const { onUnmountAutoFocus } = useDialogFocus(card);
  useCloseWithPage(onCancel, !busy && !mustAnswer);
  const noteFocus = useFocusKeptWhile(busy, card, startsOnConfirm ? confirm : cancel);
  const hasBody = message !== undefined || Boolean(children) || Boolean(error);

  return (
    <AlertDialog.Portal>
      {/* This is not Radix's overlay, because that would prevent scrolling in a dialog that opens above this one. */}
      <div className={cn(LAYER_CLASS, BACKDROP_CLASS, 'pointer-events-auto')} />
      <AlertDialog.Content
        ref={card}
        data-test={testId}
        className={cn(CARD_CLASS, LAYER_CLASS, 'm-auto h-fit max-h-[85vh] w-[calc(100%-2rem)] max-w-lg')}
        onFocus={noteFocus}
        onOpenAutoFocus={(event) => {
          const start = busy ? card : startsOnConfirm && !confirmDisabled ? confirm : null;
          if (!start) return;
          event.preventDefault();
          start.current?.focus();
        }}
        // Radix only returns the focus to a trigger, which this dialog does not have.
        onCloseAutoFocus={onUnmountAutoFocus}
        onEscapeKeyDown={(event) => {
          if (busy || mustAnswer) event.preventDefault();
        }}
      >
        {/* The role is removed, because the page already has its own header and footer. */}
        <header role="none" className={HEADER_CLASS}>
          <AlertDialog.Title className={TITLE_CLASS}>{toFoldedText(title)}</AlertDialog.Title>
        </header>
        {hasBody && (
          <div className="flex min-h-0 flex-col gap-2 overflow-y-auto p-4">
            {message !== undefined && (
              <AlertDialog.Description data-test={messageTestId} className="wrap-anywhere">
                {toFoldedText(message)}
              </AlertDialog.Description>
            )}
            <OuterDialog>{children}</OuterDialog>
            {error && (
              <StatusText tone="error" role="alert" data-test={errorTestId}>
                {toFoldedText(error)}
              </StatusText>
            )}
          </div>
        )}
        <footer role="none" className={cn(FOOTER_CLASS, !hasBody && 'border-t-0')}>
          <AlertDialog.Cancel asChild>
            <Button ref={cancel} variant="quiet" disabled={busy} data-test={cancelTestId}>
              {cancelLabel}
            </Button>
          </AlertDialog.Cancel>
          <Button
            ref={confirm}
            variant={danger ? 'danger' : 'primary'}
            disabled={busy || confirmDisabled}
            data-test={confirmTestId}
            onClick={() => onConfirm()}
          >
            {confirmLabel}
          </Button>
        </footer>
      </AlertDialog.Content>
    </AlertDialog.Portal>
  );
}

/**
 * A disabled button loses the focus, which would leave the dialog. So the card gets it until the button is enabled
 * again. If the dialog was opened while it was busy, the focus then goes to `start`. Returns the card's focus listener,
 * because the browser may remove the focus before any effect runs.
 */
function useFocusKeptWhile(
  busy: boolean,
  card: RefObject<HTMLElement | null>,
  start: RefObject<HTMLElement | null>,
): (event: FocusEvent<HTMLElement>) => void {
  const lastControl = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    const control = lastControl.current;
    if (busy && control?.matches(':disabled')) card.current?.focus({ preventScroll: true });
    else if (!busy && document.activeElement === card.current) (control ?? start.current)?.focus();
  }, [busy, card, start]);
  return ({ target, currentTarget }) => {
    if (target !== currentTarget) lastControl.current = target;
  };
}
