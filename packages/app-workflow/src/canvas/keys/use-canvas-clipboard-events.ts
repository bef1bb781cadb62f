import { listenToPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import { hasSelectedText, isInInput } from './is-in-input';

export interface ClipboardActions {
  hasPicked(): boolean;
  /** Returns the selected nodes as the text of a workflow. */
  textToCopy(): string;
  /** Deletes the selected nodes. Called once their text is in the clipboard. */
  afterCut(): void;
  paste(text: string): void;
}

type Act = (event: ClipboardEvent, actions: ClipboardActions) => void;

const shouldCopyCards = (actions: ClipboardActions) => actions.hasPicked() && !hasSelectedText();

/**
 * While no text is selected, the browser disables 複製 and 剪下 in the 編輯 menu. Cancelling this event keeps them enabled.
 */
const keepMenuRowEnabled: Act = (event, actions) => {
  if (shouldCopyCards(actions)) event.preventDefault();
};

function copy(event: ClipboardEvent, actions: ClipboardActions): boolean {
  if (!event.clipboardData || !shouldCopyCards(actions)) return false;
  event.clipboardData.setData('text/plain', actions.textToCopy());
  event.preventDefault();
  return true;
}

const ACTIONS = {
  beforecopy: keepMenuRowEnabled,
  beforecut: keepMenuRowEnabled,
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

const EVENT_NAMES = ['beforecopy', 'beforecut', 'copy', 'cut', 'paste'] as const;

/** Applies the page's clipboard events to the cards. The 編輯 menu sends these events too. */
export function useCanvasClipboardEvents(actions: ClipboardActions): void {
  const latest = useLatest(actions);
  useEffect(() => {
    const stops = EVENT_NAMES.map((name) =>
      listenToPageKeys(name, (event) => {
        if (!isInInput(event.target)) ACTIONS[name](event, latest.read());
      }),
    );
    return () => stops.forEach((stop) => stop());
  }, [latest]);
}
