import type { Timers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { ButtonBox, TitleBar, TitleBarMenuKind } from '../../shared/title-bar-menus';
import type { Point, ShellMenu, ShellWindow } from '../desktop-shell/desktop-shell';
import type { MenuTemplate } from './menu-templates';

/** The native menus that open under the buttons of the Title Bar that the page draws. */
export interface TitleBarMenus {
  /** Settles when the menu, and every menu that replaced it, has closed. */
  open(window: ShellWindow, kind: TitleBarMenuKind, bar: TitleBar): Promise<void>;
}

/** The four menus of a window. The File Menu has the items that the window's page offers. */
export type MenuTemplates = Readonly<
  Record<TitleBarMenuKind, (offered: readonly FileMenuItem[], window: ShellWindow) => MenuTemplate>
>;

export interface TitleBarMenusParts {
  buildMenu(template: MenuTemplate): ShellMenu;
  readonly templates: MenuTemplates;
  /** Returns the pointer's position on the screen. */
  pointer(): Point;
  readonly timers: Pick<Timers, 'every' | 'now'>;
}

/** Longer than it takes until the page gets the click that closed a menu. */
const CLOSING_PRESS_MS = 300;

/** Short enough that the menu changes while the pointer moves over the buttons. */
const POINTER_LOOK_MS = 50;

export function createTitleBarMenus(parts: TitleBarMenusParts): TitleBarMenus {
  const { buildMenu, templates, pointer, timers } = parts;
  const closingPress = createClosingPress(timers.now);

  return {
    async open(window, asked, bar) {
      if (!Object.hasOwn(templates, asked)) throw new Error(`The Title Bar has no menu ${asked}.`);
      const askedButton = bar.buttons[asked];
      if (!askedButton) throw new Error(`The page placed no button for the menu ${asked}.`);
      if (window.isDestroyed() || closingPress.isTheClosingPress(window, asked)) return;
      const zoom = window.page.zoomFactor();

      await new Promise<void>((settle) => {
        let shown: { readonly kind: TitleBarMenuKind; readonly menu: ShellMenu } | undefined;

        const pop = (kind: TitleBarMenuKind, button: ButtonBox) => {
          const menu = buildMenu(templates[kind](bar.actions, window));
          const popped = { kind, menu };
          shown = popped;
          window.page.send(BRIDGE_CHANNELS.titleBarMenuShown, kind);
          menu.popUp(window, {
            x: Math.round(button.x * zoom),
            y: Math.round((button.y + button.height) * zoom),
            onClosed() {
              // Another menu has replaced this one.
              if (shown !== popped) return;
              shown = undefined;
              stopLooking();
              closingPress.closed(window, kind, underThePointer()?.kind === kind);
              if (!window.isDestroyed()) window.page.send(BRIDGE_CHANNELS.titleBarMenuShown, null);
              settle();
            },
          });
        };

        const underThePointer = () => {
          if (window.isDestroyed()) return undefined;
          const content = window.contentBounds();
          const { x, y } = pointer();
          return buttonAt(bar, { x: (x - content.x) / zoom, y: (y - content.y) / zoom });
        };

        const stopLooking = timers.every(POINTER_LOOK_MS, () => {
          const next = underThePointer();
          if (!shown || !next || next.kind === shown.kind) return;
          const { menu } = shown;
          shown = undefined;
          menu.close();
          pop(next.kind, next.button);
        });

        pop(asked, askedButton);
      });
    },
  };
}

function buttonAt(
  { buttons }: TitleBar,
  { x, y }: Point,
): { kind: TitleBarMenuKind; button: ButtonBox } | undefined {
  for (const [kind, button] of Object.entries(buttons)) {
    const inside =
      x >= button.x && x < button.x + button.width && y >= button.y && y < button.y + button.height;
    if (inside) return { kind: kind as TitleBarMenuKind, button };
  }
  return undefined;
}

/**
 * Pressing the button of the open menu closes the menu, as in any menu bar. On Windows, the page then also gets the
 * click, and requests the menu again. This ignores that one request.
 */
export function createClosingPress(now: () => number) {
  let held: { window: ShellWindow; kind: TitleBarMenuKind; at: number } | undefined;
  return {
    closed(window: ShellWindow, kind: TitleBarMenuKind, onItsButton: boolean): void {
      held = onItsButton ? { window, kind, at: now() } : undefined;
    },
    isTheClosingPress(window: ShellWindow, kind: TitleBarMenuKind): boolean {
      const last = held;
      held = undefined;
      return last?.window === window && last.kind === kind && now() - last.at < CLOSING_PRESS_MS;
    },
  };
}
