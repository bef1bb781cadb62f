import { cn } from '@velmora/core/look/cn';
import { BOX_FOCUS_INSIDE_CLASS } from '@velmora/core/form/box-look';
import { createContext, useContext, useMemo, useState, type ComponentProps, type ReactNode } from 'react';

/** It keeps the focus colour while the list of a cell is open, which then has the focus. */
const GROUP_CLASS = cn(
  'flex w-full items-stretch overflow-hidden rounded-md border border-edge bg-surface-3 *:not-first:border-l *:not-first:border-edge',
  BOX_FOCUS_INSIDE_CLASS,
  'has-data-[state=open]:border-primary has-data-[state=open]:outline-1 has-data-[state=open]:outline-primary',
);

/** The group that a control may stand in: its element, or none before the group is drawn. */
export const InputGroupContext = createContext<{ element: Element | null } | null>(null);

export interface InputGroupProps {
  className?: string;
  children?: ReactNode;
}

/** Several controls and fixed words joined into one box. */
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

/** Whether a control is a cell of the group around it, and so leaves border and ground to the group. */
export function useInInputGroup(element: Element | null | undefined): boolean {
  const group = useContext(InputGroupContext);
  return !!element && !!group?.element && element.parentElement === group.element;
}

/** Fixed words in a group: a currency, a unit, the start of an address. */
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
