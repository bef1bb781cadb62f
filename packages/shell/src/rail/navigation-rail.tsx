import { cn } from '@velmora/core/cn';
import type { StartUpUser } from '@velmora/core/web/start-up-data';
import {
  isCurrentNavigationApp,
  NAVIGATION_APPS,
  type NavigationApp,
} from '@velmora/core/workspace/navigation-apps';
import { Icon } from '@velmora/ui/button/icon';
import type { MouseEvent, ReactNode } from 'react';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { RailLayoutState } from './rail-layout';

export interface NavigationRailProps {
  layout: StoreApi<RailLayoutState>;
  /** The path of the address on screen. */
  currentPath: string;
  /** False when the app on screen kept the person where they are. */
  navigate(to: string): Promise<boolean>;
  currentUser: StartUpUser;
  /** Draws the Bell's row for the rail's width. */
  notification?(expanded: boolean): ReactNode;
  railToggle?: 'rail' | 'title-bar';
  pages?: readonly NavigationApp[];
}

/** The column of apps down the left edge of the workspace. */
export function NavigationRail({
  layout,
  currentPath,
  navigate,
  notification,
  pages = NAVIGATION_APPS,
}: NavigationRailProps) {
  const expanded = useStore(layout, (state) => state.expanded);
  const contentInset = useStore(layout, (state) => state.contentInset);

  const pick = (event: MouseEvent, href: string) => {
    const isPlain = !(event.ctrlKey || event.metaKey || event.shiftKey || event.altKey);
    if (event.button !== 0 || !isPlain || event.defaultPrevented) return;
    event.preventDefault();
    void navigate(href).then((hasMoved) => hasMoved && layout.getState().closePhone());
  };

  return (
    <div
      role="region"
      aria-label="工作區導覽"
      style={{ width: contentInset }}
      className="flex shrink-0 flex-col border-r border-line bg-surface"
    >
      <nav aria-label="應用程式" className="min-h-0 flex-1 overflow-y-auto">
        {pages.map(({ label, href, icon }) => {
          const isCurrent = isCurrentNavigationApp(currentPath, href);
          return (
            <a
              key={href}
              href={href}
              aria-label={label}
              aria-current={isCurrent ? 'page' : undefined}
              onClick={(event) => pick(event, href)}
              className={cn(
                'flex h-10 items-center gap-3 px-4',
                isCurrent ? 'bg-primary-wash text-primary-ink' : 'text-muted hover:bg-surface-hover',
              )}
            >
              <Icon name={icon} className="text-base" />
              {expanded && label}
            </a>
          );
        })}
      </nav>
      {notification?.(expanded)}
    </div>
  );
}
