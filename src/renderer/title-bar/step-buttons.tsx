import { useSyncExternalStore } from 'react';
import type { PageHistory } from './page-history';
import { STEP_BUTTON_CLASS, TitleBarButton } from './title-bar-button';

export function StepButtons({ history }: { history: PageHistory }) {
  const canGoBack = useSyncExternalStore(history.onChange, history.canGoBack);
  const canGoForward = useSyncExternalStore(history.onChange, history.canGoForward);
  return (
    <>
      <TitleBarButton
        words="上一頁"
        icon="arrowLeft"
        look={STEP_BUTTON_CLASS}
        disabled={!canGoBack}
        onPress={history.back}
      />
      <TitleBarButton
        words="下一頁"
        icon="arrowRight"
        look={STEP_BUTTON_CLASS}
        disabled={!canGoForward}
        onPress={history.forward}
      />
    </>
  );
}
