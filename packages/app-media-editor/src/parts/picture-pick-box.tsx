/*
 * Draws a full-width dashed button with a plus icon before its children.
 */
import { Icon } from '@velmora/ui/button/icon';
import type { ComponentProps } from 'react';

/** The dashed box under a list's title that opens 選擇圖片. */
export function PicturePickBox({ children, ...rest }: ComponentProps<'button'>) {
  // A caller's props can replace type, but not className, which is set after the spread. A click
  // does only what the caller's onClick does.
  return (
    <button
      type="button"
      {...rest}
      className="flex h-8.5 w-full cursor-pointer items-center justify-center gap-1.5 rounded-md border border-dashed border-edge text-sm text-muted transition-colors not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink disabled:cursor-not-allowed disabled:opacity-50"
    >
      <Icon name="plus" />
      {children}
    </button>
  );
}
