import { useDialogFocus } from '@velmora/hooks/shared/use-dialog-focus';
import { FocusScope } from 'radix-ui/internal';
import { useRef, type ReactElement } from 'react';

/** Keeps the keyboard inside a dialog card that is not a Modal Shell's. Escape is left to the card's owner. */
export function DialogFocusScope({ children }: { children: ReactElement }) {
  const card = useRef<HTMLDivElement>(null);
  const focus = useDialogFocus(card);
  return (
    <FocusScope.Root {...focus} asChild loop trapped ref={card}>
      {children}
    </FocusScope.Root>
  );
}
