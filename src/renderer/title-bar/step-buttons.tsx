/*
 * Draws the buttons for going back and forward, which are enabled and disabled as the window's
 * history changes.
 */
import { lastAct } from '@velmora/core/web/press/at-press';
import { useSyncExternalStore } from 'react';
import type { PageHistory } from './page-history';
import { STEP_BUTTON_CLASS, TitleBarButton } from './title-bar-button';

export function StepButtons({ history }: { history: PageHistory }) {
  // React subscribes again whenever it gets a different `onChange`, so `history` should stay the
  // same object between renders.
  const canGoBack = useSyncExternalStore(history.onChange, history.canGoBack);
  const canGoForward = useSyncExternalStore(history.onChange, history.canGoForward);
  return (
    <>
      <TitleBarButton
        words="上一頁"
        icon="arrowLeft"
        look={STEP_BUTTON_CLASS}
        disabled={!canGoBack}
        onPress={() => step(history.back)}
      />
      <TitleBarButton
        words="下一頁"
        icon="arrowRight"
        look={STEP_BUTTON_CLASS}
        disabled={!canGoForward}
        onPress={() => step(history.forward)}
      />
    </>
  );
}

/** After a click, the next page may take the focus, such as a chat for its send box. */
function step(go: () => void): void {
  // Blurred before the navigation starts, so the button no longer holds the focus when the next
  // page draws. After a key press the focus stays where it is.
  if (!lastAct().isKey && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  go();
}
