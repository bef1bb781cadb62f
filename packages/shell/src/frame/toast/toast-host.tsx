import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { followPointer } from '@velmora/core/web/pointer/follow-pointer';
import { titleBarHeight } from '@velmora/core/web/title-bar-height';
import type { ToastTone } from '@velmora/core/workspace/toast';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { usePresence } from '@velmora/ui/use-presence';
import { Toast } from 'radix-ui';
import {
  cloneElement,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type MouseEvent,
  type PointerEvent,
  type ReactElement,
  type ReactNode,
} from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { ToastMessage, ToastStoreState } from './toast-store';

const DURATION = 6000;
/** The same duration as the leave animation in `TOAST_CLASS`. */
const LEAVE_MS = 150;

const MARK: Record<ToastTone, { icon: string; colours: string }> = {
  info: { icon: 'check', colours: 'bg-primary-wash text-primary-ink dark:bg-surface-3' },
  warning: { icon: 'alert', colours: 'bg-warning-wash text-warning-ink dark:bg-surface-3' },
};

/**
 * Shown above menus and option lists, in the browser's top layer, because only there it can be anchored to a dialog
 * that is later in the document. The pointer passes through its empty space. If there is not enough space for all
 * toasts, they scroll.
 */
const VIEWPORT_CLASS =
  'pointer-events-none fixed inset-auto right-0 z-100 m-0 flex h-auto w-full max-w-104 flex-col gap-2 overflow-x-hidden overflow-y-auto border-0 bg-transparent p-4 text-ink outline-none @container-size *:first:mt-auto *:shrink-0';

/** Returns `length` if `condition` is more than 0, and otherwise 0. */
const where = (condition: string, length: string) => `min(${length}, max(0px, (${condition}) * 999))`;

/**
 * The distance of the footer's upper edge from the window's lower edge, or 0 without a dialog. The browser calculates
 * it as if the dialog were not scrolled, and moves the toasts by the scroll position afterwards. So it can be negative.
 */
const FOOTER = 'anchor(--dialog-footer top, 0px)';
/** The same distance for `top`, where `anchor()` measures from the window's upper edge. */
const FOOTER_SEEN_FROM_TOP = '(100dvh - anchor(--dialog-footer top, 100dvh))';
const NEAR_EDGE = '100dvh / 3';

/**
 * Toasts must not cover the buttons that close a dialog. If the dialog's footer is near the window's edge, there is
 * more space above it, up to the dialog's ×. Otherwise there is more space below it. Without a dialog, toasts are
 * shown above the element with the anchor name `--under-toasts`, such as a send box.
 */
const PLACE = {
  positionAnchor: '--dialog-footer',
  positionVisibility: 'always',
  top: [
    where(`${NEAR_EDGE} - ${FOOTER_SEEN_FROM_TOP}`, 'anchor(--dialog-cross bottom, 0px)'),
    where(`${FOOTER_SEEN_FROM_TOP} - ${NEAR_EDGE}`, 'anchor(--dialog-footer bottom, 0px)'),
  ].reduce((one, other) => `calc(${one} + ${other})`),
  bottom: [
    where(`${NEAR_EDGE} - ${FOOTER}`, FOOTER),
    where(`1px - max(${FOOTER}, -1 * ${FOOTER})`, 'anchor(--under-toasts top, 0px)'),
  ].reduce((one, other) => `calc(${one} + ${other})`),
};

/** Used while toasts would cover an open menu at their usual place. */
const placeAtTop = () => ({
  ...PLACE,
  top: `anchor(--dialog-cross bottom, ${titleBarHeight()}px)`,
  bottom: 'auto',
});

const TOAST_CLASS = [
  'pointer-events-auto flex items-start gap-3 rounded-lg border border-line bg-surface-2 p-3 shadow-lg',
  'transition-[opacity,translate,scale] duration-180 ease-out',
  'starting:translate-y-2 starting:scale-98 starting:opacity-0',
  'data-[state=closed]:scale-98 data-[state=closed]:opacity-0 data-[state=closed]:duration-150 data-[state=closed]:ease-in',
  'data-[state=closed]:not-data-[swipe=end]:translate-y-2',
  'data-[swipe=move]:translate-x-(--radix-toast-swipe-move-x) data-[swipe=move]:transition-none',
  'data-[swipe=end]:translate-x-(--radix-toast-swipe-end-x)',
].join(' ');

/** Radix's menus and panels. */
const MENUS = '[data-radix-popper-content-wrapper]';

/**
 * Radix's menus, panels and confirmation dialogs. While a toast is shown, they do not get Escape, and the dialog
 * around them would close instead. So the toast handles the key and closes, and the next Escape closes the menu.
 */
const OPEN_LAYERS = `${MENUS}, [role=alertdialog]`;

const MARK_CLASS = 'flex size-6 shrink-0 items-center justify-center rounded-full text-sm';

export interface ToastHostProps {
  store: StoreApi<ToastStoreState>;
  /** Called before the action of a toast runs, which may open something behind the panel that is open now. */
  onAct?: () => void;
}

/** Shows the store's messages in the corner of the window. */
export function ToastHost({ store, onAct }: ToastHostProps) {
  const messages = useStore(store, (state) => state.messages);
  // A message is still drawn during its leave animation, although the store has already removed it.
  const [drawn, setDrawn] = useState(messages);
  if (messages.some((message) => !drawn.includes(message))) {
    const leaving = drawn.filter((message) => !messages.includes(message));
    setDrawn([...leaving, ...messages].sort((one, other) => one.id - other.id));
  }

  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const [takeViewport] = useState(() => (element: HTMLElement | null) => {
    showOnTop(element);
    setViewport(element);
  });

  // If there is not enough space for all toasts, the newest one is visible.
  useLayoutEffect(() => {
    viewport?.scrollBy(0, viewport.scrollHeight);
  }, [viewport, drawn]);

  const coversMenu = useCoversMenu(viewport, drawn);

  return (
    <Toast.Provider duration={DURATION} swipeDirection="right" label="訊息">
      {drawn.map((message) => {
        const shown = {
          message,
          open: messages.includes(message),
          onAct,
          onClose: () => store.getState().dismiss(message.id),
          afterLeave: () => setDrawn((before) => before.filter((other) => other !== message)),
        };
        if (!message.persistent) return <PassingToast key={message.id} {...shown} />;
        return viewport && <StayingToast key={message.id} {...shown} viewport={viewport} />;
      })}
      <Toast.Viewport
        ref={takeViewport}
        popover="manual"
        style={coversMenu ? placeAtTop() : PLACE}
        className={VIEWPORT_CLASS}
        label="訊息（{hotkey}）"
      />
    </Toast.Provider>
  );
}

/** Whether toasts would cover a menu at their usual place. Stays true until no menu is open. */
function useCoversMenu(viewport: HTMLElement | null, drawn: readonly ToastMessage[]): boolean {
  const [coversMenu, setCoversMenu] = useState(false);
  useEffect(() => {
    if (!viewport) return undefined;
    let frame = 0;
    const look = () => {
      cancelAnimationFrame(frame);
      // Radix has positioned a new menu only by the next frame.
      frame = requestAnimationFrame(() => {
        const menus = [...document.querySelectorAll(MENUS)];
        const isCovered = (menu: Element) => [...viewport.children].some((toast) => overlap(toast, menu));
        setCoversMenu((before) => menus.length > 0 && (before || menus.some(isCovered)));
      });
    };
    look();
    const observer = new MutationObserver(look);
    observer.observe(document.body, { childList: true });
    return () => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [viewport, drawn]);
  return coversMenu;
}

function overlap(one: Element, other: Element): boolean {
  const [a, b] = [one.getBoundingClientRect(), other.getBoundingClientRect()];
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

function showOnTop(viewport: HTMLElement | null): void {
  if (viewport && !viewport.matches(':popover-open')) viewport.showPopover();
}

/**
 * While the pointer or the focus is on a toast, Radix does not close any of them automatically. Once no toast is left,
 * Radix does not notice that the pointer or the focus leaves. If the last toast was closed by a click, the pause would
 * therefore never end, and the next toast would stay for ever.
 */
function endPauseWithLast(toast: HTMLElement | null): void {
  const toasts = toast?.parentElement;
  if (toasts && !toasts.querySelector(':scope > [data-state=open]:not([data-stays])'))
    toasts.parentElement?.dispatchEvent(new FocusEvent('focusout'));
}

interface ShownToastProps extends Pick<ToastHostProps, 'onAct'> {
  message: ToastMessage;
  open: boolean;
  onClose(): void;
  afterLeave(): void;
}

/** A toast that closes automatically. */
function PassingToast({ message, open, onAct, onClose, afterLeave }: ShownToastProps) {
  const toast = useRef<HTMLLIElement>(null);
  const isDrawn = usePresence(open, LEAVE_MS, () => {
    endPauseWithLast(toast.current);
    afterLeave();
  });
  const isEscapeForOthers = useRef(false);
  if (!isDrawn) return null;

  // Radix treats the newest toast as the topmost layer, so only that toast gets Escape.
  const handleEscape = (event: KeyboardEvent) => {
    const toasts = toast.current?.parentElement;
    if (event.target instanceof Node && toasts?.contains(event.target)) return;
    if (document.querySelector(OPEN_LAYERS)) {
      event.preventDefault();
      onClose();
    } else {
      isEscapeForOthers.current = true;
    }
  };
  const changeOpen = (next: boolean) => {
    if (!next && !isEscapeForOthers.current) onClose();
    isEscapeForOthers.current = false;
  };

  return (
    <Toast.Root
      forceMount
      open={open}
      ref={toast}
      onOpenChange={changeOpen}
      onEscapeKeyDown={handleEscape}
      className={TOAST_CLASS}
    >
      <Face
        message={message}
        action={({ label, run }) => (
          <Toast.Action altText={label} asChild>
            <Button
              variant="link"
              data-decides=""
              onClick={() => {
                if (!open) return;
                onAct?.();
                run();
              }}
            >
              {label}
            </Button>
          </Toast.Action>
        )}
        cross={(button) => <Toast.Close asChild>{button}</Toast.Close>}
      />
    </Toast.Root>
  );
}

/**
 * A toast that stays until the person clicks one of its own buttons or swipes it away, or until the program removes it.
 * It may contain the only copy of lost text, so it does not use Radix's toast, which would react to the Escape that is
 * meant for an open menu.
 */
function StayingToast({
  message,
  open,
  onAct,
  onClose,
  afterLeave,
  viewport,
}: ShownToastProps & { viewport: HTMLElement }) {
  if (!usePresence(open, LEAVE_MS, afterLeave)) return null;
  const dismiss = () => {
    if (open) message.onDismissed?.();
    onClose();
  };
  return createPortal(
    <li
      data-stays
      data-state={open ? 'open' : 'closed'}
      className={cn(TOAST_CLASS, 'touch-pan-y select-none')}
      onPointerDown={(event) => followSwipe(event, dismiss)}
    >
      <Face
        message={message}
        action={({ label, run }) => (
          <Button
            variant="link"
            data-decides=""
            onMouseDown={message.holdsWords ? keepFocus : undefined}
            onClick={() => {
              if (open) {
                onAct?.();
                run();
              }
              onClose();
            }}
          >
            {label}
          </Button>
        )}
        cross={(button) => cloneElement(button, { onClick: dismiss })}
      />
    </li>,
    viewport,
  );
}

/** A toast may appear while somebody writes. They go on after they have closed it, or paste the text that it has copied. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/** A toast closes if it is swiped at least this far. Radix uses the same distance for its own. */
const SWIPED_AWAY_PX = 50;

/** Moves a toast to the right with the pointer, as Radix does with its own. */
function followSwipe(
  { currentTarget: toast, nativeEvent: press }: PointerEvent<HTMLElement>,
  away: () => void,
): void {
  if (press.button !== 0 || (press.target as Element).closest('button')) return;
  // While the scroll bar of a long message is dragged, the browser reports no moves, but the release.
  let distance = 0;
  const show = (state: 'move' | 'end' | 'cancel') => {
    toast.dataset.swipe = state;
    toast.style.setProperty(`--radix-toast-swipe-${state}-x`, `${distance}px`);
  };
  followPointer(press, {
    onMove({ clientX }) {
      distance = Math.max(0, clientX - press.clientX);
      show('move');
    },
    onRelease() {
      if (distance < SWIPED_AWAY_PX) return show('cancel');
      show('end');
      away();
    },
    onCancel: () => show('cancel'),
  });
}

interface FaceProps {
  message: ToastMessage;
  action(action: NonNullable<ToastMessage['action']>): ReactNode;
  cross(button: ReactElement<{ onClick(): void }>): ReactNode;
}

function Face({ message, action, cross }: FaceProps) {
  const { title, description, tone, persistent } = message;
  return (
    <>
      <span className={cn(MARK_CLASS, MARK[tone].colours)}>
        <Icon name={MARK[tone].icon} />
      </span>
      <div
        role={persistent ? 'status' : undefined}
        className="flex min-w-0 flex-1 flex-col items-start gap-0.5 pt-0.5 wrap-anywhere"
      >
        {/* The message of another program, such as git, can have hundreds of lines. */}
        <div className="max-h-[clamp(2.5rem,100cqh-7.5rem,15rem)] overflow-y-auto text-sm font-medium whitespace-pre-line">
          {toVisibleText(title)}
        </div>
        {description && (
          <div className="text-xs leading-relaxed text-muted">{toVisibleText(description)}</div>
        )}
        {message.action && action(message.action)}
      </div>
      {cross(
        // A toast that stays may contain the only copy of lost text.
        <IconButton
          label="關閉"
          data-decides={persistent ? '' : undefined}
          className="-m-1"
          onMouseDown={keepFocus}
        >
          <Icon name="x" />
        </IconButton>,
      )}
    </>
  );
}
