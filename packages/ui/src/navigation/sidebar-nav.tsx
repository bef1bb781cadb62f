import { cn } from '@velmora/core/look/cn';
import { GROUP_TITLE_CLASS } from '@velmora/core/layout/tab-rail-look';
import { Fragment, type ElementType } from 'react';
import { Icon } from '../button/icon';
import { Pill } from '../status/pill';

/** The style of a sidebar's row. Other rows below its groups, such as a link, use it too. */
export const SIDEBAR_ITEM_CLASS =
  'flex h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 text-left text-sm transition-colors';
export const SIDEBAR_IDLE_CLASS = 'text-ink hover:bg-surface-hover';
const ACTIVE_CLASS = 'bg-primary-wash text-primary-ink';

export interface SidebarGroup {
  title: string;
  icon?: string;
  items: readonly { value: string; label: string; count?: number }[];
}

export interface SidebarNavProps {
  groups: readonly SidebarGroup[];
  value: string;
  onPick: (value: string) => void;
  itemTestId?: string;
  groupTestId?: string;
  countTestId?: string;
  /** The element for the heading of a group. */
  groupTag?: ElementType;
}

/** The rows of a sidebar that follows the address. A press only asks the owner to change the address. */
export function SidebarNav({
  groups,
  value,
  onPick,
  itemTestId,
  groupTestId,
  countTestId,
  groupTag: GroupTag = 'p',
}: SidebarNavProps) {
  return groups.map((group) => (
    <Fragment key={group.title}>
      <GroupTag
        data-test={groupTestId}
        className={cn(GROUP_TITLE_CLASS, group.icon && 'flex items-center gap-1.5')}
      >
        {group.icon && <Icon name={group.icon} />}
        {group.title}
      </GroupTag>
      {group.items.map((item) => (
        <button
          key={item.value}
          type="button"
          data-test={itemTestId}
          data-tab={item.value}
          aria-current={item.value === value || undefined}
          onClick={() => onPick(item.value)}
          className={cn(SIDEBAR_ITEM_CLASS, item.value === value ? ACTIVE_CLASS : SIDEBAR_IDLE_CLASS)}
        >
          <span className="truncate">{item.label}</span>
          {item.count !== undefined && (
            <Pill data-test={countTestId} className="ml-auto">
              {item.count}
            </Pill>
          )}
        </button>
      ))}
    </Fragment>
  ));
}
