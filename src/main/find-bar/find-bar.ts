import type { Timers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { FindDirection } from '../../shared/velmora-desktop';
import { APP_ORIGIN } from '../app-origin';
import type {
  Bounds,
  DesktopShell,
  Off,
  PageKey,
  ShellPage,
  ShellView,
  ShellWindow,
  ShellWindows,
} from '../desktop-shell/desktop-shell';
import { viewKeyAction } from '../menus/view-key-action';
import { keepThePagesInside } from '../windows/keep-the-pages-inside';
import { PAGE_SETTINGS } from '../windows/main-window';
import type { PageViewAction } from '../windows/page-view';
import { TITLE_BAR_HEIGHT } from '../windows/system-buttons';
import { followSearchedPage } from './follow-searched-page';

export interface FindBarParts {
  readonly window: ShellWindow;
  readonly windows: Pick<ShellWindows, 'makeView'>;
  /** The address of the bar's own page. */
  readonly address: string;
  readonly platform: string;
  /** Called for a key of the View Menu that was pressed in the bar. */
  onViewKey(action: PageViewAction): void;
  readonly timers: Pick<Timers, 'after'>;
}

export interface FindBar {
  /** Creates the view and loads its page, so that the bar can appear immediately. */
  prepare(): void;
  open(): void;
  /** Searches a text. For the same text, goes to the next or the previous match. */
  search(text: string, direction: FindDirection): void;
  close(): void;
  /** Positions an open bar again, after the zoom has changed. */
  relayout(): void;
  /** Whether this is the bar's own page. */
  owns(page: ShellPage): boolean;
}

/**
 * Searches in a window's page. The bar is a view of its own, so its text is not searched and its text box keeps the
 * focus.
 *
 * no view → loading → hidden ⇄ shown (laid over the window, following its page)
 */
export function createFindBar(parts: FindBarParts): FindBar {
  const { window, windows, address, platform, onViewKey, timers } = parts;
  let bar: { readonly view: ShellView; loaded: boolean } | undefined;
  /** Only set while the bar is shown. */
  let stopFollowing: Off | undefined;
  /** Whether the bar was requested while its page is still loading. */
  let wanted = false;
  let lastWords = '';

  function prepare(): void {
    if (bar || window.isDestroyed()) return;
    const view = windows.makeView(window, PAGE_SETTINGS);
    const made = { view, loaded: false };
    bar = made;
    // A transparent view does not flash white.
    view.clearBackground();
    // The bar has no links, so there is nothing to open in another browser.
    keepThePagesInside(view.page, () => {});
    view.page.onKey((key, prevent) => {
      if (isFindKey(key, platform)) {
        prevent();
        view.page.send(BRIDGE_CHANNELS.findBarOpened);
        return;
      }
      const action = viewKeyAction(key, platform);
      if (!action) return;
      prevent();
      onViewKey(action);
    });
    const offFirst = view.page.onLoadingStopped(() => {
      offFirst();
      made.loaded = true;
      if (wanted && bar === made) show(view);
    });
    window.onClosed(() => {
      stopFollowing?.();
      bar = stopFollowing = undefined;
      wanted = false;
      lastWords = '';
      view.page.close();
    });
    view.page.load(address).catch((error: unknown) => {
      if (!view.page.isDestroyed()) console.warn("The Find Bar's page did not load.", error);
    });
  }

  function place(view: ShellView): void {
    view.setBounds(findBarBounds(window.contentBounds().width, window.page.zoomFactor()));
  }

  function show(view: ShellView): void {
    wanted = false;
    place(view);
    window.lay(view);
    stopFollowing = followSearchedPage({
      window,
      barPage: view.page,
      place: () => place(view),
      searchAgain: () => lastWords !== '' && window.page.find(lastWords, { forward: true, fresh: true }),
      close,
      timers,
    });
    pickWords(view);
  }

  function close(): void {
    wanted = false;
    if (!bar || !stopFollowing) return;
    stopFollowing();
    stopFollowing = undefined;
    lastWords = '';
    window.page.stopFind();
    window.takeOff(bar.view);
    window.page.focus();
  }

  return {
    prepare,
    open() {
      prepare();
      if (!bar) return;
      if (stopFollowing) pickWords(bar.view);
      else if (bar.loaded) show(bar.view);
      else wanted = true;
    },
    search(text, direction) {
      if (!stopFollowing) return;
      if (text === '') window.page.stopFind();
      else window.page.find(text, { forward: direction === 'next', fresh: text !== lastWords });
      lastWords = text;
    },
    close,
    relayout() {
      if (bar && stopFollowing) place(bar.view);
    },
    owns: (page) => bar?.view.page === page,
  };
}

/** Loading the bar's page earlier would slow down the start of the window's own page. */
export const PREPARE_AFTER_MS = 4000;

/**
 * Creates a Program Window's Find Bar, which is prepared some time after the window's page has loaded, or when it is
 * first opened.
 */
export function createProgramFindBar(
  { windows, program }: DesktopShell,
  window: ShellWindow,
  onViewKey: (action: PageViewAction) => void,
  timers: Pick<Timers, 'after'>,
): FindBar {
  const findBar = createFindBar({
    window,
    windows,
    address: `${APP_ORIGIN}/find-bar.html`,
    platform: program.platform,
    onViewKey,
    timers,
  });
  const offFirst = window.page.onLoaded(() => {
    offFirst();
    window.onClosed(timers.after(PREPARE_AFTER_MS, findBar.prepare));
  });
  return findBar;
}

/** The bar's page selects its text and searches it again. */
function pickWords({ page }: ShellView): void {
  page.focus();
  page.send(BRIDGE_CHANNELS.findBarOpened);
}

/** In CSS pixels of the bar's page. */
const WIDTH = 360;
const HEIGHT = 40;

/** At the window's right edge, directly under the Title Bar, and scaled with the zoom. */
export function findBarBounds(contentWidth: number, zoom: number): Bounds {
  const width = Math.min(Math.round(WIDTH * zoom), contentWidth);
  return {
    x: contentWidth - width,
    y: Math.round(TITLE_BAR_HEIGHT * zoom),
    width,
    height: Math.round(HEIGHT * zoom),
  };
}

/** Whether the key is Ctrl+F, or Cmd+F on macOS. There, Ctrl+Cmd+F is the key for full screen. */
export function isFindKey({ key, control, meta, shift, alt }: PageKey, platform: string): boolean {
  if (key.toLowerCase() !== 'f' || shift || alt) return false;
  return platform === 'darwin' ? meta && !control : control;
}
