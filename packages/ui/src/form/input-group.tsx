import { cn } from '@velmora/core/look/cn';
import { BOX_FOCUS_INSIDE_CLASS } from '@velmora/core/form/box-look';
import { createContext, useContext, useMemo, useState, type ComponentProps, type ReactNode } from 'react';

/**
 * The group keeps the focus colour while the list of one of its controls is open, because the list has the focus then.
 */
const GROUP_CLASS = cn(
  'flex w-full items-stretch overflow-hidden rounded-md border border-edge bg-surface-3 *:not-first:border-l *:not-first:border-edge',
  BOX_FOCUS_INSIDE_CLASS,
  'has-data-[state=open]:border-primary has-data-[state=open]:outline-1 has-data-[state=open]:outline-primary',
);

/** The surrounding group of a control. `element` is null before the group is mounted. */
export const InputGroupContext = createContext<{ element: Element | null } | null>(null);

export interface InputGroupProps {
  className?: string;
  children?: ReactNode;
}

/** Several controls and labels that look like one input. */
export function InputGroup({ className, children }: InputGroupProps) {
  const [element, setElement] = useState<Element | null>(null);
  const group = useMemo(() => ({ element }), [element]);
  return (
    <InputGroupContext value={group}>
      <div ref={setElement} className={cn(GROUP_CLASS, className)}>
        {children}
      </div>
    </InputGroupContext>
  );
}

/** Returns whether a control is part of the surrounding group, which then has the border and the background. */
export function useInInputGroup(element: Element | null | undefined): boolean {
  const group = useContext(InputGroupContext);
  return !!element && !!group?.element && element.parentElement === group.element;
}

/** A fixed text in a group, such as a currency, a unit or the start of an address. */
export function InputGroupText({ className, ...rest }: ComponentProps<'span'>) {
  return (
    <span
      {...rest}
      className={cn(
        'flex shrink-0 items-center bg-surface-4 px-2.5 text-sm whitespace-nowrap text-muted',
        className,
      )}
    />
  );
}
