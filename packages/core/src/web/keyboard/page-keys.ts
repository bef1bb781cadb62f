interface PageKeyEvents {
  keydown: KeyboardEvent;
  copy: ClipboardEvent;
  cut: ClipboardEvent;
  paste: ClipboardEvent;
  beforecopy: ClipboardEvent;
  beforecut: ClipboardEvent;
}

/** Finds the part of the page that a listener belongs to. */
export type Place = () => Element | null;

interface PageKeyOptions {
  /** For a listener that may lie in a dialog. Any other one hears nothing while a dialog is open. */
  within?: Place | 'everywhere';
  capture?: boolean;
  signal?: AbortSignal;
}

/** The cards of the open dialogs, oldest first. */
const DIALOGS: Place[] = [];

/** Puts a dialog on top of everything that is open. Returns the function that takes it off again. */
export function openLayer(card: Place): () => void {
  DIALOGS.push(card);
  return () => void DIALOGS.splice(DIALOGS.indexOf(card), 1);
}

/**
 * Hears the keys or the clipboard of the whole page, wherever the focus is: the only way to do so. While a dialog, a menu or
 * a list lies over the listener's own place, what is pressed is not meant for it, and it hears nothing. `everywhere` is for
 * those that act on nothing that can be covered, such as a drag that Escape ends.
 */
export function hearPageKeys<Type extends keyof PageKeyEvents>(
  type: Type,
  hear: (event: PageKeyEvents[Type]) => void,
  { within, capture = false, signal }: PageKeyOptions = {},
): () => void {
  const listen = (event: Event) => {
    if (within === 'everywhere' || reaches(event, within?.() ?? null)) hear(event as PageKeyEvents[Type]);
  };
  // oxlint-disable-next-line velmora/page-keys -- Its one home.
  window.addEventListener(type, listen, { capture, signal });
  return () => window.removeEventListener(type, listen, capture);
}

/** One that is open was opened from the dialog on top, although it stands elsewhere on the page. */
const POPOVER = '[data-radix-popper-content-wrapper]';

function reaches(event: Event, place: Element | null): boolean {
  const top = DIALOGS.at(-1);
  if (top && !(place && (top()?.contains(place) || place.closest(POPOVER)))) return false;
  // Whatever is open at a text box takes these two first, and prevents their default.
  const isForWindows = event instanceof KeyboardEvent && (event.key === 'Escape' || event.key === 'Tab');
  return isForWindows || !isListOpen();
}

const isListOpen = () =>
  document.querySelector(':is([role=menu], [role=listbox]):not([data-state=closed], [hidden])') !== null;
