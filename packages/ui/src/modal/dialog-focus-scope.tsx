import { useDialogFocus } from '@velmora/hooks/shared/use-dialog-focus';
import { FocusScope } from 'radix-ui/internal';
import { useRef, type ReactElement } from 'react';

/** Keeps the focus inside of a dialog that does not use `ModalShell`. Its owner must handle Escape. */
export function DialogFocusScope({ children }: { children: ReactElement }) {
  const card = useRef<HTMLDivElement>(null);
  const focus = useDialogFocus(card);
  return (
    <FocusScope.Root {...focus} asChild loop trapped ref={card}>
      {children}
    </FocusScope.Root>
  );
}
