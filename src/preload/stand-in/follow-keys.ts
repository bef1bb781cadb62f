import type { DeskQuestion } from '../../shared/stand-in/desk';

export type FollowedKey = Omit<Extract<DeskQuestion, { kind: 'key' }>, 'page' | 'kind'>;

/** The keys for which Chromium would run its own commands, which do not exist in Electron. */
const BROWSER_KEYS =
  /^(?:F1|F3|F5|F6|F7|F10|F11|F12|(?:Ctrl)?(?:[dfghjlnoprstuw]|[0-9=+\-_]|Tab|PageUp|PageDown))$/i;

export function followKeys(isTaken: (key: FollowedKey) => boolean): void {
  const follow = (event: KeyboardEvent) => {
    // Plain letters are not commands, and each question to the main process delays the key by some milliseconds.
    const isCommand = event.ctrlKey || event.metaKey || event.altKey || event.key.length > 1;
    if (!event.isTrusted || event.isComposing || !isCommand) return;
    const taken = isTaken({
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
      // Because it is added now, this listener runs after the page's own ones.
      addEventListener('keydown', (late) => late.preventDefault(), { once: true });
    }
  };
  addEventListener('keydown', follow, true);
}

function isBrowserKey({ ctrlKey, altKey, key }: KeyboardEvent): boolean {
  if (altKey) return false;
  return BROWSER_KEYS.test(`${ctrlKey ? 'Ctrl' : ''}${key}`) && (ctrlKey || /^F\d+$/.test(key));
}
