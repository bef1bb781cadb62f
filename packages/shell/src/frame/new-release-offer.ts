import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useRef } from 'react';
import type { ClientWork, ToastService } from '../services/services';
import { useTabComesBack } from './use-tab-comes-back';

export interface NewReleaseOfferProps extends Pick<ClientWork, 'connectivity' | 'reload'> {
  watch: NonNullable<ClientWork['releaseWatch']>;
  toast: ToastService;
  /** The app to which the current address belongs. */
  app: WorkspaceAppName | null;
}

/** Offers a newer build once. When the person opens another app, the page is reloaded with that build. */
export function NewReleaseOffer({ watch, toast, app, connectivity, reload }: NewReleaseOfferProps): null {
  const latest = useLatest({ toast, connectivity, reload });
  const isOffered = useRef(false);
  const appBefore = useRef(app);

  useEffect(() => {
    const offer = () => {
      if (isOffered.current) return;
      isOffered.current = true;
      latest.read().toast.show({
        title: '新版已推出',
        description: '重新整理頁面即可使用新版。',
        persistent: true,
        action: { label: '重新整理', run: () => latest.read().reload() },
      });
    };
    if (!watch.hasNewerBuild()) return watch.onNewerBuild(offer);
    offer();
  }, [watch, latest]);

  useEffect(() => {
    if (app === appBefore.current) return;
    appBefore.current = app;
    const { connectivity: reach, reload: loadAgain } = latest.read();
    // Without a connection the page could not be reloaded, so only the other app is opened.
    if (app && watch.hasNewerBuild() && (reach?.isOnline() ?? true)) loadAgain();
  }, [app, watch, latest]);

  useTabComesBack(() => watch.check(), true);
  return null;
}
