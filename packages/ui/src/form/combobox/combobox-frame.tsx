import { cn } from '@velmora/core/look/cn';
import { Popover } from 'radix-ui';
import type { CSSProperties, ReactNode } from 'react';
import { ComboboxListBox, type ComboboxListBoxProps } from './combobox-list-box';
import { OFF_CLASS } from './combobox-look';

export interface ComboboxFrameProps extends ComboboxListBoxProps {
  boxClassName: string;
  className?: string;
  style?: CSSProperties;
  /** The content of the field. */
  children: ReactNode;
}

/** A select with a search: the field and, while it is open, the list below it. */
export function ComboboxFrame({ boxClassName, className, style, children, ...list }: ComboboxFrameProps) {
  const { box, isOff, setElement } = list.field;
  return (
    <div ref={setElement} className={className} style={style}>
      <Popover.Root open={box.isOpen} onOpenChange={(isOpen) => !isOpen && box.close()}>
        <Popover.Anchor data-test="combobox-anchor" className={cn(boxClassName, isOff && OFF_CLASS)}>
          {children}
        </Popover.Anchor>
        <ComboboxListBox {...list} />
      </Popover.Root>
    </div>
  );
}
