import { Icon } from '@velmora/ui/button/icon';
import type { ComponentProps } from 'react';

export interface PicturePickBoxProps extends ComponentProps<'button'> {
  /** A second line that says what the file is used for. */
  note?: string;
}

/** The dashed button below a list's title. It opens the window for picking files. */
export function PicturePickBox({ note, children, ...rest }: PicturePickBoxProps) {
  return (
    <button
      type="button"
      {...rest}
      className="min-h-8.5 w-full cursor-pointer rounded-md border border-dashed border-edge px-2 py-1.5 text-sm text-muted transition-colors not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink disabled:cursor-not-allowed disabled:opacity-50"
    >
      <span className="flex items-center justify-center gap-1.5">
        <Icon name="plus" />
        {children}
      </span>
      {note && <span className="block text-xs">{note}</span>}
    </button>
  );
}
