import { cn } from '@velmora/core/look/cn';
import { loadedRead, type NoneWords } from '@velmora/core/async/read';
import { PLACE_GROUP_EMPTY_WORDS } from '@velmora/core/sharing/place-groups';
import { usePersistedFlag } from '@velmora/hooks/shared/use-persisted-flag';
import { Icon } from '@velmora/ui/button/icon';
import { ReadLine } from '@velmora/ui/status/read-line';
import type { ComponentProps, ReactNode } from 'react';
import { keepFocus } from '../editor/keep-focus';

export interface SidebarFoldGroupProps extends Omit<ComponentProps<'section'>, 'title'> {
  title: string;
  /**
   * The number of rows, once they are read. For 0, `none` is shown. Not given if the group shows no count and has its
   * own empty state.
   */
  count?: number;
  /** The key under which the device remembers whether the group is folded. */
  storageKey: string;
  defaultCollapsed?: boolean;
  none?: NoneWords;
  /** The grip for dragging the group. It is beside the header, because nothing can be dragged out of a button. */
  grip?: ReactNode;
  /** An additional button beside the header. */
  action?: ReactNode;
  /** The tooltip of the header, shown by the `TooltipBox` around the list. */
  tip?: string;
  /** The `data-test` value of the header. */
  headerHook?: string;
}

/** A group of a sidebar's list that folds under its header. */
export function SidebarFoldGroup({
  title,
  count,
  storageKey,
  defaultCollapsed = false,
  none = PLACE_GROUP_EMPTY_WORDS,
  grip,
  action,
  tip,
  headerHook,
  children,
  ...rest
}: SidebarFoldGroupProps) {
  const [isFolded, saveFolded] = usePersistedFlag(storageKey, () => defaultCollapsed);
  const header = (
    <button
      type="button"
      aria-expanded={!isFolded}
      data-tip={tip}
      data-test={headerHook}
      onMouseDown={keepFocus}
      onClick={() => saveFolded(!isFolded)}
      className={cn(
        'flex min-h-7 cursor-pointer items-center gap-1 rounded-md px-2 text-left text-xs text-muted transition-colors hover:bg-surface-hover hover:text-ink',
        grip || action ? 'min-w-0 flex-1' : 'w-full',
      )}
    >
      <Icon name={isFolded ? 'chevronRight' : 'chevronDown'} />
      <span className="truncate">{title}</span>
      {count !== undefined && count > 0 && (
        <span data-test="fold-count" className="ml-auto pl-1">
          {count}
        </span>
      )}
    </button>
  );

  return (
    <section {...rest}>
      {grip || action ? (
        // The padding leaves room for the handle that collapses the sidebar.
        <div className="group/header flex items-center gap-1 pr-1.5">
          {header}
          {action}
          {grip}
        </div>
      ) : (
        header
      )}
      {!isFolded &&
        (count === 0 ? (
          <ReadLine read={loadedRead([])} none={none} size="xs" className="py-1 pr-2 pl-6" />
        ) : (
          children
        ))}
    </section>
  );
}
