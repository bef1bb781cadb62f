import { DESK_IN, DESK_OUT, type Desk, type DeskQuestion, type DeskReport } from '../../shared/stand-in/desk';
import { createBoxes } from './boxes';
import { createDeskLayer } from './desk-layer';
import { createFinder } from './finder';
import { createMenuList } from './menu-list';
import { followKeys } from './follow-keys';
import { createViewFrames } from './view-frames';

/** Draws and reports what Electron would do around and over this page. */
export function startDesk(page: string): void {
  const globals = globalThis as unknown as Record<string, unknown>;
  // The global must exist before this runs, because it is read only once.
  const sendText = globals[DESK_OUT] as (text: string) => void;
  const report = (happened: DeskReport) => sendText(JSON.stringify(happened));

  const layer = createDeskLayer();
  const desk: Desk = {
    ...createMenuList(layer, (x, y) => report({ kind: 'pointer', x, y })),
    ...createBoxes(layer),
    ...createViewFrames(layer),
    ...createFinder(),
  };
  // A property defined this way can be neither overwritten nor deleted by the page.
  Object.defineProperty(globalThis, DESK_IN, { value: desk });

  followKeys((key) => isTaken({ page, kind: 'key', ...key }));
  navigation.addEventListener('navigate', (event) => {
    const { url, sameDocument } = event.destination;
    // Reloads and changes within the document go ahead without a question, as do navigations that
    // could not be cancelled anyway.
    if (sameDocument || !event.cancelable || event.navigationType === 'reload') return;
    // A download also triggers this event, but does not leave the page.
    if (event.downloadRequest !== null) return;
    if (isTaken({ page, kind: 'leave', address: url })) event.preventDefault();
  });
  addEventListener('DOMContentLoaded', () => {
    const title = document.querySelector('title');
    if (!title) return;
    const tell = () => report({ kind: 'title', title: document.title });
    // Setting the title replaces the text inside the element, so its children and their text are
    // watched.
    new MutationObserver(tell).observe(title, { childList: true, characterData: true, subtree: true });
    tell();
  });
  addEventListener('focus', () => report({ kind: 'focus' }));
  addEventListener('resize', () => report({ kind: 'resize' }));
  // Capturing on the window reports the press even if the page stops the event. This listener is
  // also older than that of an open box, so it runs first.
  addEventListener(
    'pointerdown',
    (event) => {
      report({ kind: 'press' });
      report({ kind: 'pointer', x: event.clientX, y: event.clientY });
    },
    true,
  );
}

/** Blocks until there is a response, because the event continues as soon as its listener returns. */
function isTaken(question: DeskQuestion): boolean {
  const request = new XMLHttpRequest();
  // The false makes the request synchronous.
  request.open('POST', '/-/ask', false);
  try {
    // A failed request throws and counts as not taken, so the event goes on as usual.
    request.send(JSON.stringify(question));
  } catch {
    return false;
  }
  return request.responseText === 'taken';
}
