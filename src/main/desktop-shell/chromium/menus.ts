import type { DeskMenuItem } from '../../../shared/stand-in/desk';
import type {
  MenuAction,
  MenuItem,
  MenuRole,
  MenuRoleItem,
  PageKey,
  Point,
  ShellMenu,
  ShellMenus,
} from '../desktop-shell';
import { isAccelerator, shownAccelerator } from './accelerator';
import type { StandInWindow } from './window';

export interface StandInMenus extends ShellMenus {
  /** Runs the application menu's item for a key. Returns whether there is one. */
  takeKey(pressed: PageKey, window: StandInWindow): boolean;
  /** The labels of the open pop-up menu, with "-" for a separator. Undefined if none is open. */
  shown(): string[] | undefined;
  /** Chooses an item of the open pop-up menu, or of the application menu if none is open. */
  choose(label: string): void;
}

interface Entry {
  item: MenuItem;
  depth: number;
}

interface BuiltMenu extends ShellMenu {
  entries: Entry[];
}

const BROWSER_COMMANDS = new Set<MenuRole>(['undo', 'redo', 'cut', 'copy', 'paste', 'delete', 'selectAll']);

export function createMenus(
  isMac: boolean,
  front: () => StandInWindow | undefined,
  setPointer: (point: Point) => void,
): StandInMenus {
  let applicationMenu: BuiltMenu | undefined;
  let popped:
    | { menu: BuiltMenu; window: StandInWindow; at: Point; settle: (chosen: Entry | undefined) => void }
    | undefined;

  function carryOut(item: MenuAction | MenuRoleItem, window: StandInWindow | undefined): void {
    if ('click' in item) item.click();
    else if (item.inPage) item.inPage();
    else if (item.role === 'minimize') window?.minimize();
    else if (BROWSER_COMMANDS.has(item.role)) {
      const tab = window?.tab();
      // Editing commands are sent as keys, and an open menu receives all keys instead of the page.
      tab
        ?.desk(tab.topFrame, 'closeMenu')
        .then(() => tab.session.send('Input.dispatchKeyEvent', { type: 'keyDown', commands: [item.role] }))
        .catch(() => undefined);
    }
  }

  function build(template: readonly MenuItem[]): BuiltMenu {
    const entries = entriesOf(template, 0);
    const menu: BuiltMenu = {
      entries,
      popUp(shellWindow, { x, y, onClosed }) {
        const window = shellWindow as StandInWindow;
        menu.close();
        let isOver = false;
        const settle = (chosen: Entry | undefined) => {
          if (isOver) return;
          isOver = true;
          if (popped?.menu === menu) popped = undefined;
          if (chosen) carryOut(chosen.item as MenuAction, window);
          onClosed();
        };
        popped = { menu, window, at: { x, y }, settle };
        const zoom = window.page.zoomFactor();
        const items = entries.map((entry) => deskItemOf(entry, isMac));
        window
          .opened()
          .then((tab) => tab.desk(tab.topFrame, 'showMenu', items, { x: x / zoom, y: y / zoom }))
          .then((chosen) => settle(chosen === null ? undefined : entries[chosen]))
          // The menu was closed because its document is gone.
          .catch(() => settle(undefined));
      },
      close() {
        if (popped?.menu !== menu) return;
        const { window, settle } = popped;
        const tab = window.tab();
        tab?.desk(tab.topFrame, 'closeMenu').catch(() => undefined);
        settle(undefined);
      },
    };
    return menu;
  }

  return {
    build,
    setApplicationMenu(menu) {
      applicationMenu = (menu as BuiltMenu | null) ?? undefined;
    },
    takeKey(pressed, window) {
      const entry = applicationMenu?.entries.find(
        ({ item }) =>
          isChoice(item) &&
          item.registerAccelerator !== false &&
          item.accelerator !== undefined &&
          isAccelerator(item.accelerator, pressed, isMac),
      );
      if (!entry) return false;
      carryOut(entry.item as MenuAction, window);
      return true;
    },
    shown: () => popped?.menu.entries.map(({ item }) => ('label' in item ? item.label : '-')),
    choose(label) {
      const entries = popped?.menu.entries ?? applicationMenu?.entries ?? [];
      const chosen = entries.find(({ item }) => 'label' in item && item.label === label);
      if (!chosen) throw new Error(`No menu has an item "${label}".`);
      if (!isChoice(chosen.item)) throw new Error(`The item "${label}" cannot be chosen now.`);
      if (!popped) {
        carryOut(chosen.item, front());
        return;
      }
      const { window, at, settle } = popped;
      // A person chooses an item with the pointer on it. The menu's corner is below the button that opened the menu.
      const content = window.contentBounds();
      setPointer({ x: content.x + at.x + 5, y: content.y + at.y + 5 });
      const tab = window.tab();
      // As with a native menu, the keys that follow the choice are for the page.
      tab?.desk(tab.topFrame, 'closeMenu').catch(() => undefined);
      settle(chosen);
    },
  };
}

function entriesOf(template: readonly MenuItem[], depth: number): Entry[] {
  return template.flatMap((item) => [
    { item, depth },
    ...('submenu' in item ? entriesOf(item.submenu, depth + 1) : []),
  ]);
}

function isChoice(item: MenuItem): item is MenuAction | MenuRoleItem {
  return ('click' in item || 'role' in item) && item.enabled !== false;
}

function deskItemOf({ item, depth }: Entry, isMac: boolean): DeskMenuItem {
  if (!('label' in item)) return { label: null, key: '', enabled: false, depth };
  const key = 'accelerator' in item && item.accelerator ? shownAccelerator(item.accelerator, isMac) : '';
  return { label: item.label, key, enabled: isChoice(item), depth };
}
