import type { DeskQuestion } from '../../shared/stand-in/desk';

export type FollowedKey = Omit<Extract<DeskQuestion, { kind: 'key' }>, 'page' | 'kind'>;

/** What the browser itself would do on a key; the desktop shell's pages have no browser around them. */
const BROWSER_KEYS =
  /^(?:F1|F3|F5|F6|F7|F10|F11|F12|(?:Ctrl)?(?:[dfghjlnoprstuw]|[0-9=+\-_]|Tab|PageUp|PageDown))$/i;

export function followKeys(isTaken: (key: FollowedKey) => boolean): void {
  const follow = (event: KeyboardEvent) => {
    // A plain letter is no command, and each question costs the person some milliseconds.
    const isCommand = event.ctrlKey || event.metaKey || event.altKey || event.key.length > 1;
    if (!event.isTrusted || event.isComposing || !isCommand) return;
    const taken = isTaken({
      type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
      key: event.key,
      alt: event.altKey,
      control: event.ctrlKey,
      meta: event.metaKey,
      shift: event.shiftKey,
    });
    if (taken) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (isBrowserKey(event)) {
      // Added only now, it runs after the page's own listeners.
      addEventListener(event.type, (late) => late.preventDefault(), { once: true });
    }
  };
  addEventListener('keydown', follow, true);
  addEventListener('keyup', follow, true);
}

function isBrowserKey({ type, ctrlKey, altKey, key }: KeyboardEvent): boolean {
  if (type !== 'keydown' || altKey) return false;
  return BROWSER_KEYS.test(`${ctrlKey ? 'Ctrl' : ''}${key}`) && (ctrlKey || /^F\d+$/.test(key));
}
