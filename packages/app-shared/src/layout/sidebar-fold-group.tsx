import { cn } from '@velmora/core/look/cn';
import { there, type NoneWords } from '@velmora/core/async/read';
import { PLACE_GROUP_EMPTY_WORDS } from '@velmora/core/sharing/place-groups';
import { usePersistedFlag } from '@velmora/hooks/shared/use-persisted-flag';
import { Icon } from '@velmora/ui/button/icon';
import { ReadLine } from '@velmora/ui/status/read-line';
import type { ComponentProps, ReactNode } from 'react';

export interface SidebarFoldGroupProps extends Omit<ComponentProps<'section'>, 'title'> {
  title: string;
  /**
   * Of rows that were read: 0 draws `none`. Left out for a group that shows no count and says by itself that it is empty.
   */
  count?: number;
  /** Whether it is folded is kept on the device under this key. */
  storageKey: string;
  defaultCollapsed?: boolean;
  none?: NoneWords;
  /** What the group is dragged by. It stands beside the header, since nothing can be dragged out of a button. */
  grip?: ReactNode;
  /** A button of the group's own, beside the header. */
  action?: ReactNode;
  /** The header's words for a Tooltip Box around the list. */
  tip?: string;
  /** The header's `data-test`. */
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
        // Clear of the handle that collapses the sidebar.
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
          <ReadLine read={there([])} none={none} size="xs" className="py-1 pr-2 pl-6" />
        ) : (
          children
        ))}
    </section>
  );
}
