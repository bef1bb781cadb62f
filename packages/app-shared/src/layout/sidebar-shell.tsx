import { cn } from '@velmora/core/look/cn';
import { SIDEBAR_WORDS } from '@velmora/core/layout/sidebar-words';
import type { TipSettings } from '@velmora/core/web/tooltip/floating-tip';
import { usePhoneEscape } from '@velmora/hooks/shared/use-phone-escape';
import { usePersistedNumber } from '@velmora/hooks/shared/use-persisted-number';
import { useSidebarCollapsed } from '@velmora/hooks/shared/use-sidebar-collapsed';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Icon } from '@velmora/ui/button/icon';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { type CSSProperties, type MouseEvent, type ReactNode, useRef, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { keepFocus } from '../editor/keep-focus';
import { useDragValue } from './use-drag-value';

export interface SidebarFrame {
  /** The prefix of the keys under which the device stores the width and whether the sidebar is collapsed. */
  storageKey: string;
  defaultWidth?: number;
  minWidth?: number;
  maxWidth?: number;
  /** If given, the sidebar is a drawer on a small screen. */
  mobileOpen?: boolean;
  onCloseMobile?: () => void;
}

export interface SidebarShellProps extends SidebarFrame {
  className?: string;
  children?: ReactNode;
}

const DRAWER_CLASS =
  'max-md:fixed max-md:top-title-bar max-md:bottom-0 max-md:left-(--rail-inset) max-md:z-40 max-md:h-auto max-md:w-[min(20rem,100vw-var(--rail-inset))] max-md:transition-[translate,visibility] max-md:duration-300';
/** The closed drawer is also invisible, so that the keyboard cannot reach it. */
const DRAWER_AWAY_CLASS = 'max-md:invisible max-md:-translate-x-full';

const HANDLE_CLASS = 'top-1/2 h-12 w-4 -translate-y-1/2 cursor-pointer max-md:hidden';
const HANDLE_FACE_CLASS =
  'flex h-full items-center justify-center border border-edge bg-surface-2 text-muted transition-all';

/** How many pixels the pointer may move during the second press of a double-click. */
const SLIP = 4;

/** The tooltip is delayed, so that it does not appear whenever the pointer crosses the border. */
const STRIP_TIP: TipSettings = { placement: 'right', delay: [500, 0] };

/**
 * An app's sidebar. When the person changes to another app, the shell reads this width and whether the sidebar is
 * collapsed from the element, for its transition.
 */
export function SidebarShell({
  storageKey,
  defaultWidth = 256,
  minWidth = 180,
  maxWidth = 480,
  mobileOpen,
  onCloseMobile,
  className,
  children,
}: SidebarShellProps) {
  const [collapsed, saveCollapsed] = useSidebarCollapsed(storageKey);
  const [keptWidth, saveWidth] = usePersistedNumber(`${storageKey}Width`, defaultWidth);
  const railInset = useRailInset();
  usePhoneEscape(() => onCloseMobile?.(), mobileOpen === true);
  const within = (width: number) => Math.max(minWidth, Math.min(maxWidth, width));
  const width = within(keptWidth);

  const isDoubleClick = useRef(false);
  const { dragging, start } = useDragValue({
    from: () => width,
    move(from, { x }) {
      if (isDoubleClick.current && Math.abs(x) <= SLIP) return null;
      isDoubleClick.current = false;
      const wanted = within(Math.round(from + x));
      // The width is saved at each move and not on release, because the app may be left during the drag.
      saveWidth(wanted);
      return wanted;
    },
    commit: () => {},
  });

  // This is not `onDoubleClick`, because the border is thin, and there is no double-click if the pointer leaves it
  // before the release.
  const pressStrip = (event: MouseEvent) => {
    isDoubleClick.current = event.button === 0 && event.detail === 2;
    start(event.nativeEvent);
    if (!isDoubleClick.current) return;
    window.addEventListener('pointerup', () => isDoubleClick.current && saveWidth(defaultWidth), {
      once: true,
    });
  };

  return (
    <aside
      style={
        {
          '--sidebar-width': `${width}px`,
          '--sidebar-default-width': `${defaultWidth}px`,
          '--rail-inset': `${railInset}px`,
        } as CSSProperties
      }
      className={cn(
        'group/sidebar relative flex h-full w-(--sidebar-default-width) shrink-0 flex-col border-r border-line md:w-(--sidebar-width)',
        mobileOpen !== undefined && DRAWER_CLASS,
        mobileOpen === false && DRAWER_AWAY_CLASS,
        className,
        collapsed && 'md:hidden',
      )}
    >
      {children}
      <Tooltip content={SIDEBAR_WORDS.resizeTip} options={STRIP_TIP}>
        <div
          role="separator"
          aria-orientation="vertical"
          aria-label={SIDEBAR_WORDS.resize}
          onMouseDown={pressStrip}
          className={cn(
            'absolute inset-y-0 right-0 z-10 w-1 cursor-col-resize transition-colors hover:bg-primary max-md:hidden',
            dragging !== null && 'bg-primary',
          )}
        />
      </Tooltip>
      <Tooltip content={SIDEBAR_WORDS.collapse}>
        <button
          type="button"
          aria-label={SIDEBAR_WORDS.collapse}
          onMouseDown={keepFocus}
          onClick={() => saveCollapsed(true)}
          className={cn(HANDLE_CLASS, 'group/fold absolute right-0 z-20')}
        >
          {/* This is as wide as the space beside the rows, so that it covers no text. */}
          <span
            className={cn(
              HANDLE_FACE_CLASS,
              'ml-auto w-2 rounded-l-md border-r-0 text-[0.5rem] group-hover/fold:w-4 group-hover/fold:text-xs group-hover/fold:text-ink',
            )}
          >
            <Icon name="chevronLeft" />
          </span>
        </button>
      </Tooltip>
      {createPortal(
        <>
          {dragging !== null && <div className="fixed inset-0 z-100 cursor-col-resize select-none" />}
          {collapsed && (
            <Tooltip content={SIDEBAR_WORDS.expand}>
              <button
                type="button"
                aria-label={SIDEBAR_WORDS.expand}
                onMouseDown={keepFocus}
                onClick={() => saveCollapsed(false)}
                style={{ left: railInset }}
                className={cn(HANDLE_CLASS, 'fixed z-40')}
              >
                <span
                  className={cn(
                    HANDLE_FACE_CLASS,
                    'rounded-r-md border-l-0 text-xs shadow-sm hover:text-ink',
                  )}
                >
                  <Icon name="chevronRight" />
                </span>
              </button>
            </Tooltip>
          )}
          {mobileOpen && (
            <div
              data-test="sidebar-backdrop"
              onClick={onCloseMobile}
              style={{ left: railInset }}
              className="fixed top-title-bar right-0 bottom-0 z-30 bg-black/50 transition-opacity duration-300 md:hidden starting:opacity-0"
            />
          )}
        </>,
        document.body,
      )}
    </aside>
  );
}

/** The width of the Navigation Rail in pixels. It is 0 outside a shell. */
export function useRailInset(): number {
  const railInset = useWorkspaceServices()?.railInset;
  return useSyncExternalStore(railInset?.subscribe ?? subscribeToNothing, () => railInset?.get() ?? 0);
}

const subscribeToNothing = () => () => {};
