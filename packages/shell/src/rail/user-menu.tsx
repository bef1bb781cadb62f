import { cn } from '@velmora/core/look/cn';
import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import type { StartUpUser } from '@velmora/core/web/start-up/start-up-data';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayer } from '@velmora/hooks/shared/use-layer';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';
import { usePresence } from '@velmora/ui/use-presence';
import { useEffect, useId, useRef, useState, type RefObject } from 'react';
import { useLatePart } from '../frame/late-part/use-late-part';
import { fadeWith } from './rail-look';
import { UserPicture } from './user-picture';

/** The same duration as the leave animation in `LEAVING_CLASS`. */
const LEAVE_MS = 150;

const NAME = '使用者選單';

const loadPanel = () => import('./user-menu-panel');

const BUTTON_CLASS =
  'flex h-12 w-full shrink-0 cursor-pointer items-center gap-1.5 overflow-clip px-2.5 text-left text-sm transition-colors hover:bg-surface-hover focus-visible:-outline-offset-2';

/** If it is too high, it scrolls by itself, and never covers the title bar. */
const PANEL_CLASS = [
  'absolute bottom-full left-2 z-50 mb-2 max-h-[calc(100vh-5rem-var(--spacing-title-bar))] w-60 max-w-[calc(100vw-1rem)]',
  'cursor-default overflow-y-auto rounded-md border border-line bg-surface-2 text-sm text-ink shadow-lg outline-none',
  'origin-bottom-left transition-[opacity,translate,scale] duration-180 ease-out',
  'starting:translate-y-2 starting:scale-95 starting:opacity-0',
].join(' ');
const LEAVING_CLASS = 'translate-y-2 scale-95 opacity-0 duration-150 ease-in';

export interface UserMenuProps {
  currentUser: StartUpUser;
  /** Whether the rail is expanded. */
  expanded?: boolean;
  /** Whether to show the settings. */
  showSettings?: boolean;
  currentPath?: string;
  /** Without this function, the page is loaded again with the new address. */
  navigate?(to: string): Promise<boolean>;
}

/** The person's button at the bottom of the rail, and the menu that it opens above itself. */
export function UserMenu({
  currentUser,
  expanded = false,
  showSettings = false,
  currentPath = '',
  navigate,
}: UserMenuProps) {
  const [isOpen, setIsOpen] = useState(false);
  const [pathBefore, setPathBefore] = useState(currentPath);
  const part = useLatePart(loadPanel, isOpen);
  const button = useRef<HTMLButtonElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const panelId = `user-menu-${useId()}`;
  /**
   * The navigation that follows when the menu has closed, unless the address has changed meanwhile, or the person has
   * pressed something else, which may still be opening another page.
   */
  const pendingMove = useRef<{ to: string; from: string; press: Press } | null>(null);

  if (pathBefore !== currentPath) {
    setPathBefore(currentPath);
    setIsOpen(false);
  }

  const isDrawn = usePresence(isOpen, prefersReducedMotion() ? 0 : LEAVE_MS, () => {
    const move = pendingMove.current;
    pendingMove.current = null;
    if (move?.from !== currentPath || !move.press.isStillWaiting()) return;
    if (navigate) void navigate(move.to);
    else window.location.assign(move.to);
  });
  useEffect(() => {
    if (isOpen) panel.current?.focus({ preventScroll: true });
  }, [isOpen]);

  const open = () => {
    pendingMove.current = null;
    setIsOpen(true);
  };
  const close = () => {
    setIsOpen(false);
    button.current?.focus();
  };
  const openPage = (to: string) => {
    pendingMove.current = { to, from: currentPath, press: atPress() };
    setIsOpen(false);
  };
  useLayer(panel, isOpen);
  const leave = () => setIsOpen(false);
  const { pressInside } = useCloseFromThePage({ isOpen, button, panel, close, leave });

  return (
    <div className="relative shrink-0" onMouseDown={pressInside}>
      <button
        ref={button}
        type="button"
        aria-label={expanded ? `${currentUser.name}，${NAME}` : NAME}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-controls={panelId}
        className={BUTTON_CLASS}
        onClick={isOpen ? close : open}
      >
        <UserPicture user={currentUser} size={28} />
        <span aria-hidden={!expanded} className={cn('w-28 shrink-0 truncate', fadeWith(expanded))}>
          {currentUser.name}
        </span>
      </button>
      {isDrawn && (
        <div
          ref={panel}
          id={panelId}
          role="dialog"
          aria-label={NAME}
          tabIndex={-1}
          inert={!isOpen}
          className={cn(PANEL_CLASS, !isOpen && LEAVING_CLASS)}
        >
          {part && (
            <part.UserMenuPanel
              currentUser={currentUser}
              showSettings={showSettings}
              menuOpen={isOpen}
              onOpenPage={openPage}
              onOpenSitePage={close}
            />
          )}
        </div>
      )}
    </div>
  );
}

interface OpenMenu {
  isOpen: boolean;
  button: RefObject<HTMLButtonElement | null>;
  panel: RefObject<HTMLElement | null>;
  /** Closes the menu and returns the focus to its button. */
  close(): void;
  /** Closes the menu without moving the focus. */
  leave(): void;
}

/** Closes the open menu after a click next to it, or after Escape. */
function useCloseFromThePage(menu: OpenMenu): { pressInside(): void } {
  const latest = useLatest(menu);
  // The submenus are in another place of the document. React still reports a click in them to this menu, and does so
  // before the document's own listener runs.
  const isPressedInside = useRef(false);

  useEffect(() => {
    const handlePress = () => {
      const isInside = isPressedInside.current;
      isPressedInside.current = false;
      const { isOpen, button, leave } = latest.read();
      if (!isOpen || isInside) return;
      leave();
      // The click only moves the focus after this event. If it was on a text box, the focus stays there.
      setTimeout(() => {
        if (document.activeElement?.contains(button.current)) button.current?.focus();
      });
    };
    document.addEventListener('mousedown', handlePress);
    return () => document.removeEventListener('mousedown', handlePress);
  }, [latest]);
  usePageKeys(
    (event) => {
      if (!menu.isOpen || !isFreeEscape(event)) return;
      event.preventDefault();
      menu.close();
    },
    { within: () => menu.panel.current },
  );

  return { pressInside: () => void (isPressedInside.current = true) };
}
