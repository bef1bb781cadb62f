import type { ReactNode } from 'react';
import type { Root } from 'react-dom/client';

export type PlainRoot = Pick<Root, 'render' | 'unmount'>;

/** Draws every screen of the window, one at a time. */
export interface WindowRoot {
  draw(screen: ReactNode): void;
  /** Draws a screen that no later one replaces. Only the first call counts. */
  holdForUpdate(screen: ReactNode): void;
  /** The same root for code that draws by itself. It also draws nothing more after `holdForUpdate`. */
  root: PlainRoot;
}

/** `makeRoot` is called with the first screen. */
export function createWindowRoot(makeRoot: () => PlainRoot): WindowRoot {
  let made: PlainRoot | undefined;
  let held = false;
  const rootOf = () => (made ??= makeRoot());
  const draw = (screen: ReactNode) => {
    if (!held) rootOf().render(screen);
  };

  return {
    draw,
    holdForUpdate(screen) {
      draw(screen);
      held = true;
    },
    root: { render: draw, unmount: () => made?.unmount() },
  };
}
