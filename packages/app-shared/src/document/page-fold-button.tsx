import { shownPageTitle } from '@velmora/core/document/page-title';
import { Icon } from '@velmora/ui/button/icon';
import type { ComponentProps } from 'react';
import { keepFocus } from '../editor/keep-focus';

export interface PageFoldButtonProps extends Omit<ComponentProps<'button'>, 'title'> {
  /** The title of the page. */
  title: string;
  isFolded: boolean;
}

/**
 * The button that folds the children of a page. It is shown 16 px wide, but can be pressed a little outside of that.
 */
export function PageFoldButton({ title, isFolded, ...rest }: PageFoldButtonProps) {
  return (
    <button
      {...rest}
      type="button"
      onMouseDown={keepFocus}
      aria-label={`${isFolded ? '展開' : '收合'}「${shownPageTitle(title)}」`}
      aria-expanded={!isFolded}
      className="-m-1 inline-flex size-6 shrink-0 cursor-pointer items-center justify-center rounded-md text-sm text-muted transition-colors hover:bg-surface-hover hover:text-ink"
    >
      <Icon name={isFolded ? 'chevronRight' : 'chevronDown'} />
    </button>
  );
}
