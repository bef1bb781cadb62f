import { useCallback, useEffect, useState } from 'react';
import { logError } from '@velmora/core/http/log-error';
import { useLiveBodyRead } from '../../live-body/live-body-state';
import { usePageLeave } from '../../live-body/page-leave-scope';
import { useBackgroundSender } from '../../live-body/use-background-sender';
import { useLatest } from '../../shared/use-latest';
import { createPageLiveBody, type PageLiveBody } from './page-live-body';
import { latestLoad, type PageLiveBodyOptions } from './page-live-body-options';

/**
 * Creates the live body of a page while it is mounted. `socket`, `body`, `connectivity` and `pageLinks` must stay the
 * same objects, otherwise it is created again. All other options may change.
 */
export function usePageLiveBody(options: PageLiveBodyOptions) {
  const { pageId, socket, body, connectivity, pageLinks } = options;
  const personId = options.person.id;
  const newest = useLatest(options);
  const leave = usePageLeave();
  const backgroundSender = useBackgroundSender();
  const [liveBody, setLiveBody] = useState<PageLiveBody | null>(null);
  const [notBuilt, setNotBuilt] = useState<PageLiveBody | null>(null);
  const [opening, setOpening] = useState(0);

  useEffect(() => {
    let own = newest.read();
    // Unsaved changes of a closed page must not be sent with the requests of the next one.
    const latest = () => (own = newest.read().pageId === pageId ? newest.read() : own);

    const made = createPageLiveBody({
      pageId,
      socket,
      body,
      connectivity,
      pageLinks,
      leave,
      backgroundSender,
      person: { id: personId, name: own.person.name },
      load: latestLoad(latest),
      mayEdit: () => latest().mayEdit(),
      openedOffline: () => latest().openedOffline?.() === true,
      api: {
        sendUpdate: (payload, socketId) => latest().api.sendUpdate(payload, socketId),
        claimPageSeed: () => latest().api.claimPageSeed(),
        consumeRemap: () => latest().api.consumeRemap(),
      },
      saveCachedCopy: (json) => latest().saveCachedCopy(json),
      onSaveError: (error) => latest().onSaveError?.(error),
      onEditsLost: (error, shown) => latest().onEditsLost?.(error, shown),
      openAgain() {
        latest().onOpensAgain?.();
        setOpening(opening + 1);
      },
      onSaved: () => latest().onSaved?.(),
      onReadFailed: (error) => latest().onReadFailed?.(error),
      onBodyLoaded: () => latest().onBodyLoaded?.(),
    });
    // oxlint-disable-next-line react/set-state-in-effect -- a live body joins a channel, so only an effect may make it
    setLiveBody(made);
    made.build().catch((error: unknown) => {
      logError('[document] the editor did not load:', error);
      setNotBuilt(made);
    });
    return made.stop;
  }, [pageId, socket, personId, body, connectivity, pageLinks, leave, backgroundSender, newest, opening]);

  const attach = useCallback(() => liveBody?.attach(), [liveBody]);
  const buildFailed = liveBody !== null && liveBody === notBuilt;
  return {
    ...useLiveBodyRead(liveBody),
    liveBody,
    buildFailed,
    cachedCopy: liveBody?.cachedCopy ?? null,
    attach,
  };
}
