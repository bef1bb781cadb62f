import { cn } from '@velmora/core/look/cn';
import { failedRead, noneWords, READING, loadedRead } from '@velmora/core/async/read';
import { formatFullTime } from '@velmora/core/time/time-words';
import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { loopTab } from '@velmora/core/web/keyboard/tab-loop';
import { bellTimeOf } from '@velmora/core/web/notification/bell-time-of';
import { BELL_NAME } from '@velmora/core/web/notification/bell-words';
import { notificationOutsideLinkOf } from '@velmora/core/web/notification/notification-links';
import type { NotificationRow } from '@velmora/core/web/notification/notification-requests';
import { lockPageScroll } from '@velmora/core/web/page-scroll-lock';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { useFirstRowsFirst } from '@velmora/hooks/shared/use-first-rows-first';
import { useLayer } from '@velmora/hooks/shared/use-layer';
import { useNow } from '@velmora/hooks/shared/use-now';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { keepFocusIn } from '@velmora/ui/button/keep-focus-in';
import { ReadLine } from '@velmora/ui/status/read-line';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { usePresence } from '@velmora/ui/use-presence';
import { useEffect, useRef, type RefObject } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import { addressOf } from './notification-address';

/** The same duration as the leave animation of the drawer and its backdrop. */
const LEAVE_MS = 150;

const BACKDROP_CLASS =
  'fixed inset-x-0 top-title-bar bottom-0 z-50 bg-black/20 transition-opacity duration-150 starting:opacity-0';
const DRAWER_CLASS =
  'fixed top-title-bar bottom-0 left-0 z-50 flex w-80 max-w-full flex-col border-r border-line bg-surface-2 text-sm shadow-xl outline-none transition-[translate] duration-200 ease-out starting:-translate-x-full';

const ROW_CLASS =
  'flex w-full cursor-pointer items-start gap-3 border-b border-line px-4 py-3 text-left transition-colors [contain-intrinsic-size:auto_5rem] [content-visibility:auto] focus-visible:-outline-offset-2';
const READ_CLASS = 'hover:bg-surface-hover';
const UNREAD_CLASS = 'bg-primary-wash hover:bg-primary-200 dark:hover:bg-primary-900';

// Created once, because React would call a new function at each render.
const keepFocusInDrawer = keepFocusIn('[role=dialog]');

export interface NotificationPanelProps {
  open: boolean;
  onClose(): void;
  notifications: StoreApi<NotificationsState>;
  /** Returns false if the current app did not let the person leave. */
  navigate(to: string): Promise<boolean>;
  /** Opens an address outside the program. */
  openOutside(address: string): Promise<boolean>;
}

/** The notifications, in a drawer over the left side of the page. */
export function NotificationPanel({
  open,
  onClose,
  notifications,
  navigate,
  openOutside,
}: NotificationPanelProps) {
  const isDrawn = usePresence(open, LEAVE_MS);
  const hasUnread = useStore(notifications, (state) => state.unread > 0);
  const { markRead, markAllRead } = notifications.getState();

  useEffect(() => {
    // Also shows notifications whose live message was lost.
    if (open) void notifications.getState().load();
  }, [open, notifications]);
  useEffect(() => {
    if (open) return lockPageScroll();
  }, [open]);

  const drawer = useRef<HTMLDivElement>(null);
  useDrawerKeys(open, drawer, onClose);

  const pick = ({ id, go }: NotificationRow) => {
    // Not awaited, because on a slow connection the address would then open long after the click.
    void markRead(id);
    onClose();
    const outside = notificationOutsideLinkOf(go);
    const inside = addressOf(go);
    if (outside) void openOutside(outside);
    else if (inside) void navigate(inside);
  };

  if (!isDrawn) return null;
  return createPortal(
    <>
      <div
        data-test="notification-backdrop"
        className={cn(BACKDROP_CLASS, !open && 'opacity-0')}
        onClick={onClose}
      />
      <div
        ref={drawer}
        role="dialog"
        aria-label={BELL_NAME}
        tabIndex={-1}
        inert={!open}
        className={cn(DRAWER_CLASS, !open && '-translate-x-full duration-150 ease-in')}
      >
        <div className="flex h-12 shrink-0 items-center gap-3 border-b border-line pr-2 pl-4">
          <h2 className="grow text-base font-semibold">{BELL_NAME}</h2>
          {hasUnread && (
            <Button ref={keepFocusInDrawer} variant="link" onClick={() => void markAllRead()}>
              全部標為已讀
            </Button>
          )}
          <IconButton label="關閉" onClick={onClose}>
            <Icon name="x" />
          </IconButton>
        </div>
        <TooltipBox>
          <div className="min-h-0 grow overflow-x-hidden overflow-y-auto [scrollbar-width:none]">
            <Notices notifications={notifications} onPick={pick} />
          </div>
        </TooltipBox>
      </div>
    </>,
    document.body,
  );
}

interface NoticesProps {
  notifications: StoreApi<NotificationsState>;
  onPick(row: NotificationRow): void;
}

/** All rows look alike, so that notifications of kinds that this build does not know are shown too. */
function Notices({ notifications, onPick }: NoticesProps) {
  const { rows, isRead, why, load } = useStore(notifications);
  const { items, props } = useSteadyOrder(rows);
  const drawn = useFirstRowsFirst(items);
  const read = why ? failedRead(why, () => void load()) : isRead ? loadedRead(rows) : READING;
  if (read.state !== 'loaded' || rows.length === 0)
    return <ReadLine read={read} none={noneWords('還沒有通知。')} centered className="px-4 py-8" />;
  return (
    <div {...props}>
      {drawn.map((row) => (
        <button
          key={row.id}
          data-row-id={row.id}
          type="button"
          className={cn(ROW_CLASS, row.read ? READ_CLASS : UNREAD_CLASS)}
          onClick={() => onPick(row)}
        >
          <Icon name={row.icon} className="mt-0.5 size-4 shrink-0 text-base text-muted" />
          <span className="flex min-w-0 grow flex-col gap-0.5 wrap-anywhere">
            <span className={cn(!row.read && 'font-semibold')}>{row.title}</span>
            <span className="text-muted">{row.body}</span>
            <RowTime createdAt={row.created_at} />
          </span>
        </button>
      ))}
    </div>
  );
}

/**
 * The focus stays where it is when the panel opens. The first Tab moves it into the panel, and it then stays inside.
 */
function useDrawerKeys(open: boolean, drawer: RefObject<HTMLDivElement | null>, close: () => void): void {
  useLayer(drawer, open);
  usePageKeys(
    (event) => {
      const card = drawer.current;
      if (isFreeEscape(event)) {
        event.preventDefault();
        close();
      }
      if (!card || event.key !== 'Tab' || event.defaultPrevented || isImeKey(event)) return;
      // From here, the browser moves the focus to the first control.
      if (!card.contains(document.activeElement)) card.focus({ preventScroll: true });
      loopTab(event, card);
    },
    { within: () => drawer.current, isOn: open },
  );
}

/** Shows how long ago a notification arrived. Its tooltip has the full time. */
export function RowTime({ createdAt }: { createdAt: string | null }) {
  const age = useNow((now) => bellTimeOf(createdAt, now)?.age ?? null);
  if (age === null) return null;
  return (
    <time
      dateTime={createdAt ?? undefined}
      data-tip={formatFullTime(createdAt)}
      className="w-fit text-xs text-muted"
    >
      {age}
    </time>
  );
}
