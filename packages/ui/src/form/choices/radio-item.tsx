import { RadioGroup } from 'radix-ui';
import { type ComponentProps, type FocusEvent, useRef } from 'react';

type RadioItemProps = Omit<ComponentProps<typeof RadioGroup.Item>, 'onClick' | 'onFocus'>;

/**
 * One radio button, which is picked when an arrow key moves the focus to it. Radix only does that while the key is
 * down, but on a busy page the focus moves later.
 */
export function RadioItem(props: RadioItemProps) {
  const isPressed = useRef(false);

  function pickAfterArrowKey({ currentTarget, relatedTarget }: FocusEvent<HTMLButtonElement>): void {
    const groupOf = (element: Element | null) => element?.closest('[role=radiogroup]');
    const isFromSibling =
      relatedTarget?.role === 'radio' && groupOf(relatedTarget) === groupOf(currentTarget);
    if (!isFromSibling || !currentTarget.matches(':focus-visible')) return;
    isPressed.current = false;
    queueMicrotask(() => {
      if (!isPressed.current) currentTarget.click();
    });
  }

  return (
    <RadioGroup.Item {...props} onClick={() => (isPressed.current = true)} onFocus={pickAfterArrowKey} />
  );
}
