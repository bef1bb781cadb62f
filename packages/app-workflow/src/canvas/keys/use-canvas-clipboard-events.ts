import { hearPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import { hasSelectedText, isElsewhere } from './is-elsewhere';

export interface ClipboardActions {
  hasPicked(): boolean;
  /** The picked nodes as the text of a workflow. */
  textToCopy(): string;
  /** Deletes the picked nodes, once their text is in the clipboard. */
  afterCut(): void;
  paste(text: string): void;
}

type Act = (event: ClipboardEvent, actions: ClipboardActions) => void;

const copiesTheCards = (actions: ClipboardActions) => actions.hasPicked() && !hasSelectedText();

/**
 * While no text is selected, the browser turns off the rows of the 編輯 menu that copy and cut. Cancelling this event
 * keeps them on.
 */
const keepRowOn: Act = (event, actions) => {
  if (copiesTheCards(actions)) event.preventDefault();
};

function copy(event: ClipboardEvent, actions: ClipboardActions): boolean {
  if (!event.clipboardData || !copiesTheCards(actions)) return false;
  event.clipboardData.setData('text/plain', actions.textToCopy());
  event.preventDefault();
  return true;
}

const ACTIONS = {
  beforecopy: keepRowOn,
  beforecut: keepRowOn,
  copy,
  cut(event, actions) {
    if (copy(event, actions)) actions.afterCut();
  },
  paste(event, actions) {
    const text = event.clipboardData?.getData('text/plain') ?? '';
    if (text.trim() === '') return;
    event.preventDefault();
    actions.paste(text);
  },
} satisfies Record<string, Act>;

const HEARD = ['beforecopy', 'beforecut', 'copy', 'cut', 'paste'] as const;

/** Lets the page's clipboard events, which the 編輯 menu sends too, act on the cards. */
export function useCanvasClipboardEvents(actions: ClipboardActions): void {
  const latest = useLatest(actions);
  useEffect(() => {
    const stops = HEARD.map((name) =>
      hearPageKeys(name, (event) => {
        if (!isElsewhere(event.target)) ACTIONS[name](event, latest.read());
      }),
    );
    return () => stops.forEach((stop) => stop());
  }, [latest]);
}
