interface PageKeyEvents {
  keydown: KeyboardEvent;
  copy: ClipboardEvent;
  cut: ClipboardEvent;
  paste: ClipboardEvent;
  beforecopy: ClipboardEvent;
  beforecut: ClipboardEvent;
}

/** Returns the element to which a listener belongs. */
export type ElementGetter = () => Element | null;

interface PageKeyOptions {
  /** Set this if the listener may belong to a dialog. Without it, the listener is not called while a dialog is open. */
  within?: ElementGetter | 'everywhere';
  capture?: boolean;
  signal?: AbortSignal;
}

/** The open dialogs, the newest last. */
const DIALOGS: ElementGetter[] = [];

/**
 * Registers a dialog as the topmost layer. Returns the function that removes it. Pass `isPartOfPage` for a part of the
 * page that covers the rest of the page. It is placed below all dialogs, even if one is already open.
 */
export function registerLayer(card: ElementGetter, isPartOfPage = false): () => void {
  if (isPartOfPage) DIALOGS.unshift(card);
  else DIALOGS.push(card);
  return () => void DIALOGS.splice(DIALOGS.indexOf(card), 1);
}

/** The menus and lists that are on the page. */
const LISTS = new Set<Element>();

/**
 * Registers a menu or a list of suggestions, which takes the keys while it is open. Returns the function that removes
 * it, so that it can be used as a `ref`.
 */
export function registerMenu(list: Element | null): (() => void) | undefined {
  if (!list) return;
  LISTS.add(list);
  return () => void LISTS.delete(list);
}

/**
 * Listens to the keys or the clipboard of the whole page, wherever the focus is. Do not use `addEventListener` for
 * that. The listener is not called for a character that is typed into a text box, nor while a dialog, a menu or a list
 * covers its element, because the key is then meant for that. Only Escape and Tab get past an open menu or list. Use
 * `everywhere` only for something that cannot be covered, such as a drag that is cancelled with Escape.
 */
export function listenToPageKeys<Type extends keyof PageKeyEvents>(
  type: Type,
  listener: (event: PageKeyEvents[Type]) => void,
  { within, capture = false, signal }: PageKeyOptions = {},
): () => void {
  const handle = (event: Event) => {
    if (within === 'everywhere' || reaches(event, within?.() ?? null)) listener(event as PageKeyEvents[Type]);
  };
  // oxlint-disable-next-line velmora/page-keys -- Other code calls this function instead.
  window.addEventListener(type, handle, { capture, signal });
  return () => window.removeEventListener(type, handle, capture);
}

/** An open popover belongs to the topmost dialog, although it is elsewhere in the document. */
const POPOVER = '[data-radix-popper-content-wrapper]';

/** Whether a dialog is open, and the element is not part of the topmost one. */
export function isCovered(place: Element | null): boolean {
  const top = DIALOGS.at(-1);
  return top !== undefined && !(place && (top()?.contains(place) || place.closest(POPOVER)));
}

function reaches(event: Event, place: Element | null): boolean {
  if (isTyped(event)) return false;
  if (isCovered(place)) return false;
  // A list that is open at a text box has already handled these two keys, and has prevented their default action. So
  // they are passed on even if a list is open.
  const isEscapeOrTab = event instanceof KeyboardEvent && (event.key === 'Escape' || event.key === 'Tab');
  return isEscapeOrTab || !isListOpen();
}

/** Whether the person is typing a character, which is meant only for its text box. */
const isTyped = (event: Event) =>
  event instanceof KeyboardEvent &&
  (event.key.length === 1 || event.isComposing) &&
  !(event.ctrlKey || event.metaKey || event.altKey) &&
  event.target instanceof HTMLElement &&
  (event.target.isContentEditable ||
    event.target.matches('textarea, input:not([type=checkbox], [type=radio])'));

/** A list that is fading out is closed. */
const isListOpen = () => [...LISTS].some((list) => !list.matches('[data-state=closed]'));
