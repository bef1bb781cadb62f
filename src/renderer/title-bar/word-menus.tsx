import { cn } from '@velmora/core/look/cn';
import { type Ref, useEffect, useRef, useState } from 'react';
import type { ClientPlatform } from '../../shared/client-platform';
import type { FileMenuItem } from '../../shared/page-menu-actions';
import {
  type ButtonBox,
  MENU_NAMES,
  TITLE_BAR_MENU_KINDS,
  type TitleBarMenuKind,
} from '../../shared/title-bar-menus';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { useNewWindowKey } from './new-window-key';

export interface WordMenusProps {
  menus: Pick<VelmoraDesktop['titleBarMenus'], 'open' | 'onMenuShown'>;
  /** Returns the File Menu's items that the page offers now. */
  pageActions(): readonly FileMenuItem[];
  platform: ClientPlatform;
  onNewWindow(): void;
}

/** The buttons that open the program's native menus. The main process draws the menus and follows the pointer. */
export function WordMenus({ menus, pageActions, platform, onNewWindow }: WordMenusProps) {
  const buttons = useRef(new Map<TitleBarMenuKind, HTMLButtonElement>());
  const shown = useShownMenu(menus);
  useNewWindowKey(pageActions, platform, onNewWindow);

  const open = (kind: TitleBarMenuKind) => {
    const boxes = [...buttons.current].map(([each, button]) => [each, boxOf(button)] as const);
    void menus.open(kind, { buttons: Object.fromEntries(boxes), actions: pageActions() });
  };

  return TITLE_BAR_MENU_KINDS.map((kind) => (
    <MenuButton
      key={kind}
      ref={(button) => {
        if (button) buttons.current.set(kind, button);
        else buttons.current.delete(kind);
      }}
      kind={kind}
      label={MENU_NAMES[kind]}
      open={shown === kind}
      onOpen={() => open(kind)}
    />
  ));
}

export interface MenuButtonProps {
  kind: TitleBarMenuKind;
  label: string;
  open: boolean;
  onOpen(): void;
  ref?: Ref<HTMLButtonElement>;
}

export function MenuButton({ kind, label, open, onOpen, ref }: MenuButtonProps) {
  return (
    <button
      ref={ref}
      type="button"
      data-test={`title-bar-menu-${kind}`}
      aria-haspopup="menu"
      aria-expanded={open}
      // Keeps the focus in the field for which the Edit Menu's items are meant.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onOpen}
      className={cn(
        'h-7 shrink-0 rounded-md px-2 text-xs transition-colors -outline-offset-2 hover:bg-surface-hover hover:text-ink',
        open && 'bg-surface-hover text-ink',
      )}
    >
      {label}
    </button>
  );
}

/** Returns the menu that the main process is showing, or null. */
export function useShownMenu(menus: Pick<VelmoraDesktop['titleBarMenus'], 'onMenuShown'>) {
  const [shown, setShown] = useState<TitleBarMenuKind | null>(null);
  useEffect(() => menus.onMenuShown(setShown), [menus]);
  return shown;
}

function boxOf(element: Element): ButtonBox {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
}
