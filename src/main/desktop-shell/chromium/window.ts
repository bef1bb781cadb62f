import { createListeners } from '@velmora/core/async/listeners';
import type { Bounds, PageSettings, Point, ShellView, ShellWindow, WindowOptions } from '../desktop-shell';
import { PAGE_ORIGIN } from './addresses';
import { isPrevented } from './is-prevented';
import { createPage, type PageSurroundings, type StandInPage, zoomFactorOf } from './page';
import type { Session } from './protocol';
import { openTab, type Tab } from './tab';
import type { Target, Targets } from './targets';
import { createView, type StandInView } from './view';

export interface StandInWindow extends ShellWindow {
  readonly key: string;
  readonly page: StandInPage;
  /** Undefined until the browser has opened the window. */
  tab(): Tab | undefined;
  opened(): Promise<Tab>;
  title(): string;
  overlay(): { words: string } | undefined;
  makeView(settings: PageSettings): ShellView;
  /** Returns the page with this key: the window's own, or that of one of its views. */
  pageOfKey(key: string): StandInPage | undefined;
  /** Must be called after the zoom has changed, to draw the page again. */
  zoomed(): void;
  tellFocused(): void;
  end(): void;
}

export interface WindowParts {
  targets: Targets;
  browser: Session;
  hasScreen: boolean;
  script: string;
  platform: string;
  surroundings: PageSurroundings;
  displayOf(bounds: Bounds): { size: { width: number; height: number }; workArea: Bounds };
  /** Called when the window must come to the front. */
  onFocus(window: StandInWindow): void;
  /** Called when the window was hidden or minimized. */
  onHidden(window: StandInWindow): void;
  /** Called after all other listeners of the window. */
  onClosed(window: StandInWindow): void;
  onOpened(tab: Tab): Promise<void>;
  onPointer(at: Point): void;
  /** Asks whether a page may be left although it objects. The result has `later` if only the person can decide. */
  objection(page: StandInPage): { leaves: boolean } | { later: Promise<boolean> };
  /** Answers a page's own dialog. If it returns undefined, a debugger may answer. */
  answerDialog(question: string): boolean | undefined;
  /** Asks for a file to upload, and returns a path that the browser can read, if it cannot show its own dialog. */
  askForFile: ((window: ShellWindow) => Promise<string | null>) | undefined;
  toggleDeveloperTools(): void;
}

interface RequestedNavigation {
  reason: string;
  url: string;
  disposition: 'currentTab' | 'newTab' | 'newWindow' | 'download';
}

const DEFAULT_SIZE = { width: 1280, height: 800 };
/** In a smaller window, the browser's own bars leave no room for a page, and their size cannot be measured. */
const LEAST_OPENING_HEIGHT = 300;

type Size = 'restored' | 'maximized' | 'full-screen';

let lastKey = 0;

export function createWindow(options: WindowOptions, parts: WindowParts): StandInWindow {
  const { targets, browser, hasScreen } = parts;
  const key = `w${(lastKey += 1)}`;
  const events = {
    readyToShow: createListeners(),
    focused: createListeners(),
    resized: createListeners(),
    maximized: createListeners(),
    restored: createListeners(),
    fullScreen: createListeners<[boolean]>(),
    title: createListeners<[string, () => void]>(),
    closed: createListeners(),
  };
  const views = new Set<StandInView>();
  let bounds = startBounds(options, parts);
  let size: Size = 'restored';
  let isVisible = false;
  let isMinimized = false;
  let isGone = false;
  let isClosed = false;
  let title = options.title;
  let overlay: { words: string } | undefined;
  let tab: Tab | undefined;
  let target: Target | undefined;
  let hasBeenReady = false;
  /** After a crash, no script runs in the page. */
  let hasCrashed = false;
  /** The difference between the size of the browser's window and that of its page. */
  let frame = { width: 0, height: 0 };
  /** Commands to the browser's window run one after the other, beginning with its opening. */
  let work: Promise<unknown>;

  function run(step: (windowId: number, opened: Tab) => Promise<unknown>): void {
    work = work
      .then(async () => {
        if (!tab || !target) return;
        const { windowId } = await browser.send<{ windowId: number }>('Browser.getWindowForTarget', {
          targetId: target.id,
        });
        await step(windowId, tab);
      })
      .catch((error: unknown) => {
        if (!isGone) console.warn('The window was not changed:', error);
      });
  }

  function outerBounds(): Bounds {
    const display = parts.displayOf(bounds);
    if (size === 'restored') return bounds;
    return size === 'maximized' ? display.workArea : { x: 0, y: 0, ...display.size };
  }

  function contentBounds(): Bounds {
    const outer = outerBounds();
    if (!hasScreen) return outer;
    return {
      x: outer.x + Math.round(frame.width / 2),
      y: outer.y + frame.height,
      width: outer.width - frame.width,
      height: outer.height - frame.height,
    };
  }

  /** Gives the browser's window the size of this window, and the page its zoom. */
  function fit(): void {
    run(async (windowId, { session }) => {
      const { x: left, y: top, width, height } = outerBounds();
      // Without a screen, and in a window of fixed size, the page gets the window's whole size. So the size of the
      // browser's own bars is added.
      const added = hasScreen && !options.fixedSize ? { width: 0, height: 0 } : frame;
      await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
      await browser.send('Browser.setWindowBounds', {
        windowId,
        bounds: { left, top, width: width + added.width, height: height + added.height },
      });
      const zoom = zoomFactorOf(parts.surroundings.zoomLevel());
      if (zoom === 1) {
        await session.send('Emulation.clearDeviceMetricsOverride');
        return;
      }
      const content = contentBounds();
      await session.send('Emulation.setDeviceMetricsOverride', {
        width: Math.ceil(content.width / zoom),
        height: Math.ceil(content.height / zoom),
        deviceScaleFactor: zoom,
        mobile: false,
        // On a screen, the smaller page must be drawn larger. Otherwise it would fill only a corner of its window.
        ...(hasScreen && { scale: zoom, dontSetVisibleSize: true }),
      });
    });
  }

  function resizeTo(next: Size): void {
    const before = size;
    if (isGone || before === next) return;
    size = next;
    fit();
    run(async () => {
      if (next === 'maximized') events.maximized.tell();
      if (before === 'maximized' && next === 'restored') events.restored.tell();
      if (before === 'full-screen' || next === 'full-screen') events.fullScreen.tell(next === 'full-screen');
    });
  }

  const page = createPage(
    {
      tab: () => tab,
      frame: () => tab?.topFrame,
      async open(address) {
        const { session } = await opening;
        if (hasCrashed) {
          await session.send('Page.navigate', { url: address });
          return;
        }
        // Replaces the history entry, so that nobody can go back to the empty document.
        await session.send('Runtime.evaluate', {
          expression: `location.replace(${JSON.stringify(address)})`,
        });
      },
      focus() {
        if (tab) tab.desk(tab.topFrame, 'focusView', null).catch(() => undefined);
      },
      close: () => window.close(),
      toggleDeveloperTools: parts.toggleDeveloperTools,
      queuesMessagesUntilLoaded: false,
    },
    parts.surroundings,
  );

  async function open(): Promise<Tab> {
    target = await targets.openWindow({ ...bounds, height: Math.max(bounds.height, LEAST_OPENING_HEIGHT) });
    const { session } = target;
    const start = { platform: parts.platform, window: key, bridgeScript: options.page.bridgeScript };
    followDocuments(session);
    const opened = await openTab(session, target.id, parts.script, start);
    await waitForFirstDocument(session);
    frame = await frameOf(session);
    page.follow(opened);
    for (const view of views) view.page.follow(opened);
    await parts.onOpened(opened);
    await followFileInputs(session);
    if (options.page.fullSpeedWhileHidden) {
      await session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    }
    opened.reported.on((frameId, report) => {
      if (report.kind === 'title' && frameId === opened.topFrame) {
        if (!isPrevented((prevent) => events.title.tell(report.title, prevent))) title = report.title;
      }
      if (report.kind === 'resize' && frameId === opened.topFrame) events.resized.tell();
      if (report.kind === 'press' || (report.kind === 'focus' && hasScreen)) parts.onFocus(window);
      if (report.kind === 'pointer' && frameId === opened.topFrame) {
        const { x, y } = contentBounds();
        parts.onPointer({ x: x + report.x * page.zoomFactor(), y: y + report.y * page.zoomFactor() });
      }
    });
    opened.loaded.on((frameId) => {
      if (frameId !== opened.topFrame) return;
      for (const view of views) view.lay();
      // A page can only object to being closed after somebody has used it.
      session.send('Runtime.evaluate', { expression: '1', userGesture: true }).catch(() => undefined);
      if (!hasBeenReady) events.readyToShow.tell();
      hasBeenReady = true;
    });
    tab = opened;
    fit();
    // A hidden window that is in no list of windows would otherwise stay visible on the screen.
    if (hasScreen && options.unlisted && !isVisible) minimizeInBrowser();
    return opened;
  }

  function followDocuments(session: Session): void {
    let asked: RequestedNavigation | undefined;
    let isLeaving = false;
    session.on<{ url: string }>('Page.windowOpen', ({ url }) => page.tellNewWindowAsked(url));
    session.on('Inspector.targetCrashed', () => {
      hasCrashed = true;
      page.tellProcessGone();
    });
    session.on<RequestedNavigation>('Page.frameRequestedNavigation', (navigation) => {
      const { disposition, url } = navigation;
      // No other event reports a Ctrl-click or a middle click.
      if (disposition === 'newTab' || disposition === 'newWindow') page.tellNewWindowAsked(url);
      else asked = navigation;
    });
    session.on('Page.frameNavigated', () => {
      asked = undefined;
      isLeaving = false;
      hasCrashed = false;
    });
    session.on<{ type: string; message: string }>('Page.javascriptDialogOpening', ({ type, message }) => {
      const answer = (accept: boolean) =>
        void session.send('Page.handleJavaScriptDialog', { accept }).catch(() => undefined);
      if (type !== 'beforeunload') {
        const accept = parts.answerDialog(message);
        if (accept !== undefined) answer(accept);
        return;
      }
      if (isLeaving) {
        answer(true);
        return;
      }
      const objection = parts.objection(page);
      if ('leaves' in objection) {
        answer(objection.leaves);
        return;
      }
      // The page cannot show a question while it waits for this response. So it stays for now, the person is asked,
      // and if they agree the page is left again.
      const wanted = asked;
      answer(false);
      void objection.later.then((leaves) => {
        if (!leaves) return;
        if (!wanted) {
          window.destroy();
          return;
        }
        isLeaving = true;
        const again = wanted.reason === 'reload' ? 'reload()' : `assign(${JSON.stringify(wanted.url)})`;
        session.send('Runtime.evaluate', { expression: `location.${again}` }).catch(() => undefined);
      });
    });
  }

  async function followFileInputs(session: Session): Promise<void> {
    const { askForFile } = parts;
    if (!askForFile) return;
    session.on<{ backendNodeId: number }>('Page.fileChooserOpened', ({ backendNodeId }) => {
      askForFile(window)
        .then((path) => path && session.send('DOM.setFileInputFiles', { files: [path], backendNodeId }))
        .catch((error: unknown) => console.warn('The file was not given to the page:', error));
    });
    await session.send('Page.setInterceptFileChooserDialog', { enabled: true });
  }

  const window: StandInWindow = {
    key,
    page,
    tab: () => tab,
    opened: () => opening,
    title: () => title,
    overlay: () => overlay,
    isDestroyed: () => isGone,

    show() {
      window.showWithoutFocus();
      window.focus();
    },
    showWithoutFocus() {
      if (isGone) return;
      isVisible = true;
      if (hasScreen) fit();
    },
    hide() {
      if (!isVisible || isGone) return;
      isVisible = false;
      if (hasScreen) minimizeInBrowser();
      parts.onHidden(window);
    },
    isVisible: () => isVisible,
    focus() {
      if (isGone) return;
      parts.onFocus(window);
      if (hasScreen) run((_windowId, { session }) => session.send('Page.bringToFront'));
    },
    // The browser has no way to take the focus from one of its windows.
    blur: () => undefined,

    maximize: () => resizeTo('maximized'),
    isMaximized: () => size === 'maximized',
    minimize() {
      if (isMinimized || isGone) return;
      isMinimized = true;
      if (hasScreen) minimizeInBrowser();
      parts.onHidden(window);
    },
    isMinimized: () => isMinimized,
    restore() {
      if (isMinimized) {
        isMinimized = false;
        fit();
      } else {
        resizeTo('restored');
      }
    },
    setFullScreen: (on) => resizeTo(on ? 'full-screen' : 'restored'),
    isFullScreen: () => size === 'full-screen',

    restoredBounds: () => ({ ...bounds }),
    contentBounds,
    setBounds(next) {
      const { width = 0, height = 0 } = options.leastSize ?? {};
      bounds = { ...next, width: Math.max(next.width, width), height: Math.max(next.height, height) };
      if (size !== 'restored') resizeTo('restored');
      else fit();
    },

    close() {
      if (isGone) return;
      opening.then(({ session }) => session.send('Page.close')).catch(() => undefined);
    },
    destroy() {
      if (isGone) return;
      isGone = true;
      opening.catch(() => undefined).finally(() => (target ? targets.close(target) : window.end()));
    },

    lay: (view) => (view as StandInView).show(true),
    takeOff: (view) => (view as StandInView).show(false),
    setOverlay(picture, words) {
      overlay = picture ? { words } : undefined;
    },
    setButtonsPosition: () => undefined,
    setContentProtection: () => undefined,
    captureId: () => `window:${key.slice(1)}:0`,

    onReadyToShow: events.readyToShow.on,
    onFocused: events.focused.on,
    onResized: events.resized.on,
    onMaximized: events.maximized.on,
    onRestored: events.restored.on,
    onFullScreenChanged: events.fullScreen.on,
    onPageTitle: events.title.on,
    onClosed: events.closed.on,

    makeView(settings) {
      const view = createView({
        settings,
        window,
        surroundings: parts.surroundings,
        toggleDeveloperTools: parts.toggleDeveloperTools,
        onClosed: (closed) => views.delete(closed),
      });
      views.add(view);
      if (tab) view.page.follow(tab);
      return view;
    },
    pageOfKey(wanted) {
      if (wanted === key) return page;
      return [...views].find((view) => `${key}/${view.id}` === wanted)?.page;
    },
    zoomed() {
      fit();
      for (const view of views) view.lay();
    },
    tellFocused: events.focused.tell,
    end() {
      if (isClosed) return;
      isGone = true;
      isClosed = true;
      for (const view of views) view.page.end();
      page.end();
      offClosed();
      events.closed.tell();
      parts.onClosed(window);
    },
  };

  function minimizeInBrowser(): void {
    run((windowId) =>
      browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } }),
    );
  }

  const offClosed = targets.closed.on((id) => {
    if (id === target?.id) window.end();
  });

  const opening = open();
  work = opening;
  opening.catch((error: unknown) => {
    if (!isGone) console.error('The window did not open:', error);
    window.end();
  });
  return window;
}

function startBounds({ bounds }: WindowOptions, { displayOf }: WindowParts): Bounds {
  const { width, height } = bounds ?? DEFAULT_SIZE;
  if (bounds && 'x' in bounds) return { ...bounds };
  const area = displayOf({ x: 0, y: 0, width, height }).workArea;
  return {
    x: area.x + Math.max(0, Math.round((area.width - width) / 2)),
    y: area.y + Math.max(0, Math.round((area.height - height) / 2)),
    width,
    height,
  };
}

/**
 * Waits for the window's first document. Asks repeatedly, because its event may have come before the listener was
 * added.
 */
async function waitForFirstDocument(session: Session): Promise<void> {
  for (;;) {
    const { frameTree } = await session.send<{
      frameTree: { frame: { url: string; unreachableUrl?: string } };
    }>('Page.getFrameTree');
    if (frameTree.frame.unreachableUrl) throw new Error('The browser does not reach its pages.');
    if (frameTree.frame.url.startsWith(`${PAGE_ORIGIN}/-/`)) return;
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}

async function frameOf(session: Session): Promise<{ width: number; height: number }> {
  const { result } = await session.send<{ result: { value: { width: number; height: number } } }>(
    'Runtime.evaluate',
    {
      expression: '({ width: outerWidth - innerWidth, height: outerHeight - innerHeight })',
      returnByValue: true,
    },
  );
  return result.value;
}
