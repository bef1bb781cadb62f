import { RadioGroup } from 'radix-ui';
import { type ComponentProps, type FocusEvent, useRef } from 'react';

type RadioItemProps = Omit<ComponentProps<typeof RadioGroup.Item>, 'onClick' | 'onFocus'>;

/**
 * One radio, which an arrow key picks as it moves the focus there. Radix does so only while the key is down, and on a
 * busy page the focus moves after that.
 */
export function RadioItem(props: RadioItemProps) {
  const isPressed = useRef(false);

  function pickIfWalkedTo({ currentTarget, relatedTarget }: FocusEvent<HTMLButtonElement>): void {
    const groupOf = (element: Element | null) => element?.closest('[role=radiogroup]');
    const isFromSibling =
      relatedTarget?.role === 'radio' && groupOf(relatedTarget) === groupOf(currentTarget);
    if (!isFromSibling || !currentTarget.matches(':focus-visible')) return;
    isPressed.current = false;
    queueMicrotask(() => {
      if (!isPressed.current) currentTarget.click();
    });
  }

  return <RadioGroup.Item {...props} onClick={() => (isPressed.current = true)} onFocus={pickIfWalkedTo} />;
}
