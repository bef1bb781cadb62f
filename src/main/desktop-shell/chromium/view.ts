import type { Bounds, PageSettings, ShellView } from '../desktop-shell';
import { createPage, type PageSurroundings, type StandInPage } from './page';
import type { StandInWindow } from './window';

/** A page over a window's own page. It is a frame in that page, and is created again with each of its documents. */
export interface StandInView extends ShellView {
  readonly id: number;
  readonly page: StandInPage;
  show(on: boolean): void;
  /** Puts the frame in its place, and creates it if the page below has a new document. */
  lay(): void;
}

interface ViewParts {
  settings: PageSettings;
  window: StandInWindow;
  surroundings: PageSurroundings;
  toggleDeveloperTools: () => void;
  onClosed: (view: StandInView) => void;
}

let lastId = 0;

export function createView({
  settings,
  window,
  surroundings,
  toggleDeveloperTools,
  onClosed,
}: ViewParts): StandInView {
  const id = (lastId += 1);
  let address: string | undefined;
  let bounds: Bounds = { x: 0, y: 0, width: 400, height: 80 };
  let isShown = false;

  const onDesk = (ask: (tab: NonNullable<ReturnType<StandInWindow['tab']>>) => Promise<unknown>) => {
    const tab = window.tab();
    // Without a document below there is no place for the view. It is put there when that document has loaded.
    if (tab) ask(tab).catch(() => undefined);
  };

  const page = createPage(
    {
      tab: () => window.tab(),
      frame: () => window.tab()?.frameOfView(id),
      async open(wanted) {
        address = wanted;
        view.lay();
      },
      focus: () => onDesk((tab) => tab.desk(tab.topFrame, 'focusView', id)),
      close() {
        onDesk((tab) => tab.desk(tab.topFrame, 'removeView', id));
        onClosed(view);
        page.end();
      },
      toggleDeveloperTools,
      queuesMessagesUntilLoaded: true,
    },
    surroundings,
  );

  const view: StandInView = {
    id,
    page,
    setBounds(next) {
      bounds = next;
      view.lay();
    },
    clearBackground: () => undefined,
    show(on) {
      isShown = on;
      view.lay();
    },
    lay() {
      if (!address || page.isDestroyed()) return;
      const zoom = page.zoomFactor();
      const placed = {
        id,
        bridgeScript: settings.bridgeScript,
        address,
        bounds: isShown
          ? {
              x: bounds.x / zoom,
              y: bounds.y / zoom,
              width: bounds.width / zoom,
              height: bounds.height / zoom,
            }
          : null,
      };
      onDesk((tab) => tab.desk(tab.topFrame, 'layView', placed));
    },
  };
  return view;
}
