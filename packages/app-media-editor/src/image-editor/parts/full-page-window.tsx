import { cn } from '@velmora/core/look/cn';
import { DialogFocusScope } from '@velmora/ui/modal/dialog-focus-scope';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { createPortal } from 'react-dom';

export interface FullPageWindowProps extends Omit<ComponentProps<'div'>, 'title'> {
  title: string;
  /** The button that closes the window without a change. */
  start: ReactNode;
  /** The button that applies the changes. */
  end: ReactNode;
  footer: ReactNode;
}

/**
 * A window for editing one picture. It covers the whole page below the title bar. Its background is always black, so
 * its controls always use the dark theme. Escape does not close it, because an accidental press would lose the work.
 */
export function FullPageWindow({
  title,
  start,
  end,
  footer,
  className,
  children,
  ...rest
}: FullPageWindowProps) {
  const titleId = useId();
  return createPortal(
    <DialogFocusScope>
      <div
        {...rest}
        role="dialog"
        tabIndex={-1}
        aria-labelledby={titleId}
        className={cn(
          'dark fixed inset-x-0 top-title-bar bottom-0 z-50 flex flex-col bg-black text-sm text-ink outline-none select-none',
          className,
        )}
      >
        <div className="flex h-14 shrink-0 items-center justify-between gap-3 px-3">
          {start}
          <h2 id={titleId} className="truncate text-base font-semibold">
            {title}
          </h2>
          {end}
        </div>
        {children}
        {footer}
      </div>
    </DialogFocusScope>,
    document.body,
  );
}
