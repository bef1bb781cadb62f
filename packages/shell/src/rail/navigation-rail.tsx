import { cn } from '@velmora/core/look/cn';
import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import type { StartUpUser } from '@velmora/core/web/start-up/start-up-data';
import {
  isCurrentNavigationApp,
  NAVIGATION_APPS,
  type NavigationApp,
} from '@velmora/core/workspace/navigation-apps';
import { NAVIGATION_RAIL_WIDTH } from '@velmora/core/workspace/navigation-rail-width';
import { useLayer } from '@velmora/hooks/shared/use-layer';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import { Logo } from '@velmora/ui/brand/logo';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import {
  useEffect,
  useId,
  useRef,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
} from 'react';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { RailLayoutState } from './rail-layout';
import {
  fadeWith,
  RAIL_ICON_CLASS,
  RAIL_ROW_CLASS,
  RAIL_ROW_IDLE_CLASS,
  RAIL_TOOLTIP,
  railLabelClass,
} from './rail-look';
import { UserMenu } from './user-menu';

export interface NavigationRailProps {
  layout: StoreApi<RailLayoutState>;
  /** The path of the current address. */
  currentPath: string;
  /** Returns false if the current app did not let the person leave. */
  navigate(to: string): Promise<boolean>;
  currentUser: StartUpUser;
  /** Draws the row of the bell for the narrow or the expanded rail. */
  notification?(expanded: boolean): ReactNode;
  /** Where the button that collapses the rail is drawn. */
  railToggle?: 'rail' | 'title-bar';
  pages?: readonly NavigationApp[];
}

const COLLAPSE_WORDS = '收合導覽列';

/** The instructions of the expanded rail for screen readers, depending on the place of its toggle. */
export const WIDE_INSTRUCTIONS = {
  rail: '按右上角的按鈕收合導覽列。',
  'title-bar': '按標題列的第一個按鈕收合導覽列。',
};
const NARROW_INSTRUCTIONS = '點擊空白處或按 Enter、空白鍵，展開導覽列。';

/** Above an app's own sidebar (z-index 40), and below dialogs and menus (50). */
const BOX_CLASS = 'relative z-45 shrink-0 transition-[width] duration-200';

const RAIL_CLASS =
  'absolute inset-y-0 left-0 flex flex-col border-r border-line bg-surface transition-[width] duration-200 focus-visible:-outline-offset-2';

/** There is no scroll bar, so a fade shows that some rows are hidden in a low window. */
const LIST_CLASS =
  'flex min-h-0 flex-1 flex-col gap-px overflow-x-hidden overflow-y-auto scroll-pb-4 pb-4 [mask-image:linear-gradient(to_top,transparent,black_1rem)] [scrollbar-width:none]';

/** A click on one of these does not expand the rail. */
const CONTROLS = 'a, button, input, select, textarea, [role=dialog], [role=menu]';

/** The column of apps at the left edge of the workspace. On a phone, it opens over the page. */
export function NavigationRail({
  layout,
  currentPath,
  navigate,
  currentUser,
  notification,
  railToggle = 'rail',
  pages = NAVIGATION_APPS,
}: NavigationRailProps) {
  const expanded = useStore(layout, (state) => state.expanded);
  const contentInset = useStore(layout, (state) => state.contentInset);
  const isOverThePage = useStore(layout, (state) => state.expanded && !state.isDesktop);
  const rail = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLElement>(null);
  const instructionsId = useId();
  const listId = useId();

  useCurrentRowInView(list, pages.find(({ href }) => isCurrentNavigationApp(currentPath, href))?.href);
  useClosePhoneOnMove(layout, currentPath);
  const closePhone = () => {
    layout.getState().closePhone();
    rail.current?.focus();
  };
  useLayer(rail, isOverThePage);
  usePageKeys(
    (event) => {
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      closePhone();
    },
    { within: () => rail.current, isOn: isOverThePage },
  );

  const widen = () => {
    if (!layout.getState().expanded) layout.getState().toggle();
  };
  const widenOnPress = ({ target, currentTarget, defaultPrevented }: MouseEvent) => {
    // React also reports clicks in menus that the User Menu opens in other places of the document.
    const isInRail = target instanceof Element && currentTarget.contains(target);
    if (isInRail && !defaultPrevented && !target.closest(CONTROLS)) widen();
  };
  const widenOnKey = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    widen();
  };

  const collapse = () => {
    layout.getState().toggle();
    rail.current?.focus();
  };
  const pick = async (event: MouseEvent, href: string) => {
    const isPlain = !(event.ctrlKey || event.metaKey || event.shiftKey || event.altKey);
    if (event.button !== 0 || !isPlain || event.defaultPrevented) return;
    event.preventDefault();
    if (await navigate(href)) layout.getState().closePhone();
  };

  return (
    <div className={BOX_CLASS} style={{ width: contentInset }}>
      {isOverThePage && (
        <div
          data-test="rail-backdrop"
          className="fixed top-title-bar right-0 bottom-0 bg-black/40 transition-opacity duration-180 starting:opacity-0"
          style={{ left: NAVIGATION_RAIL_WIDTH.wide }}
          onClick={closePhone}
        />
      )}
      <div
        ref={rail}
        role="region"
        aria-label="工作區導覽"
        aria-describedby={instructionsId}
        tabIndex={0}
        className={cn(RAIL_CLASS, expanded ? 'cursor-default' : 'cursor-ew-resize')}
        style={{ width: expanded ? NAVIGATION_RAIL_WIDTH.wide : NAVIGATION_RAIL_WIDTH.narrow }}
        onClick={widenOnPress}
        onKeyDown={widenOnKey}
      >
        <p id={instructionsId} hidden>
          {expanded ? WIDE_INSTRUCTIONS[railToggle] : NARROW_INSTRUCTIONS}
        </p>
        <div className="flex h-12 shrink-0 items-center overflow-clip pr-2">
          <a
            href="/"
            aria-label="Velmora 首頁"
            className="flex h-full min-w-0 grow items-center gap-2.5 px-3 focus-visible:-outline-offset-2"
          >
            <Logo className="size-6" />
            {/* Has no layout while it is hidden. Otherwise, the start would have to wait for the bold font. */}
            <span
              className={cn(
                'text-base font-semibold',
                fadeWith(expanded),
                !expanded && '[content-visibility:hidden]',
              )}
            >
              Velmora
            </span>
          </a>
          {expanded && railToggle === 'rail' && (
            <Tooltip content={COLLAPSE_WORDS} options={RAIL_TOOLTIP}>
              <IconButton label={COLLAPSE_WORDS} aria-expanded aria-controls={listId} onClick={collapse}>
                <Icon name="sidebarCollapse" />
              </IconButton>
            </Tooltip>
          )}
        </div>
        <nav ref={list} id={listId} aria-label="應用程式" className={LIST_CLASS}>
          {pages.map(({ label, href, icon }) => {
            const isCurrent = isCurrentNavigationApp(currentPath, href);
            return (
              <Tooltip key={href} content={expanded ? null : label} options={RAIL_TOOLTIP}>
                <a
                  href={href}
                  aria-label={label}
                  aria-current={isCurrent ? 'page' : undefined}
                  className={cn(
                    RAIL_ROW_CLASS,
                    isCurrent ? 'bg-primary-wash text-primary-ink' : RAIL_ROW_IDLE_CLASS,
                  )}
                  onClick={(event) => void pick(event, href)}
                >
                  <Icon name={icon} className={RAIL_ICON_CLASS} />
                  <span aria-hidden={!expanded} className={railLabelClass(expanded)}>
                    {label}
                  </span>
                </a>
              </Tooltip>
            );
          })}
        </nav>
        {notification?.(expanded)}
        <UserMenu
          currentUser={currentUser}
          expanded={expanded}
          showSettings
          currentPath={currentPath}
          navigate={navigate}
        />
      </div>
    </div>
  );
}

/**
 * Scrolls the list so that the fade does not cover the open app's row, also after the window or the zoom has changed.
 */
function useCurrentRowInView(list: RefObject<HTMLElement | null>, currentHref: string | undefined): void {
  useEffect(() => {
    const row = list.current?.querySelector(`[href="${currentHref}"]`);
    if (!row) return;
    const observer = new ResizeObserver(() => row.scrollIntoView({ block: 'nearest' }));
    observer.observe(row.parentElement!);
    return () => observer.disconnect();
  }, [list, currentHref]);
}

/** Closes the rail on a phone after every navigation, whether it comes from the rail or not. */
function useClosePhoneOnMove(layout: StoreApi<RailLayoutState>, currentPath: string): void {
  useEffect(() => layout.getState().closePhone(), [layout, currentPath]);
}
