import { logError } from '@velmora/core/http/log-error';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import { useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { useHttpClient } from '../../http/http-client-context';
import { useLiveBodyRead } from '../../live-body/live-body-state';
import { usePageLeave } from '../../live-body/page-leave-scope';
import { useBackgroundSender } from '../../live-body/use-background-sender';
import { useFileUpload } from '../../platform/platform-context';
import { useLatest } from '../../shared/use-latest';
import { mountRowBody, type RowBodyMount } from './mount-row-body';
import type { RowBodyPort } from './row-body-port';
import { createRowEditorAdapter } from './row-editor-adapter';
import type { RowBodyScreen } from './row-live-body';

export interface RowLiveBodyScreen extends RowBodyScreen {
  /**
   * Undefined until it is known. This object and `connectivity` must stay the same, because the body is created again
   * for another one.
   */
  socket: CollabSocket | null | undefined;
  connectivity: Connectivity;
  person: PresenceMember | null;
  keptCopy: boolean;
}

/**
 * Creates the live body while the dialog of a row is mounted. It is kept when a new row is created, and when 內容 is
 * hidden.
 */
export function useRowLiveBody(port: RowBodyPort, screen: RowLiveBodyScreen) {
  const { socket, connectivity, keptCopy, drawsBody } = screen;
  const personId = screen.person?.id ?? null;
  const newest = useLatest(screen);
  const http = useHttpClient();
  const fileUpload = useFileUpload();
  const leave = usePageLeave();
  const backgroundSender = useBackgroundSender();
  const [mount, setMount] = useState<RowBodyMount | null>(null);
  const [notBuilt, setNotBuilt] = useState<RowBodyMount | null>(null);
  const [opening, setOpening] = useState(0);

  useEffect(() => {
    if (socket === undefined) return;
    const made = mountRowBody({
      port,
      http,
      socket,
      connectivity,
      keptCopy,
      leave,
      backgroundSender,
      person: personId === null ? null : { id: personId, name: newest.read().person?.name ?? '' },
      latest: newest.read,
      openAgain: () => setOpening(opening + 1),
    });
    // oxlint-disable-next-line react/set-state-in-effect -- a live body joins a channel, so only an effect may make it
    setMount(made);
    return made.stop;
  }, [port, http, socket, connectivity, keptCopy, leave, backgroundSender, personId, newest, opening]);

  useEffect(() => {
    if (!mount || !drawsBody) return;
    mount.liveBody.join();
    mount.liveBody.build().catch((error: unknown) => {
      logError('[custom-data] the editor did not load:', error);
      setNotBuilt(mount);
    });
  }, [mount, drawsBody]);

  // The editor is removed as soon as 內容 is hidden, so its content must be read before.
  useLayoutEffect(() => {
    if (mount && drawsBody) return () => void mount.liveBody.cachedCopy.flush();
  }, [mount, drawsBody]);

  return {
    ...useLiveBodyRead(mount?.liveBody),
    buildFailed: mount !== null && mount === notBuilt,
    adapter: useMemo(() => createRowEditorAdapter(http, fileUpload, port), [http, fileUpload, port]),
    /** Must be called when the editor is ready. */
    attach: useCallback(() => mount?.liveBody.attach(), [mount]),
    onDocChanged: useCallback((change: { transaction: unknown }) => mount?.onDocChanged(change), [mount]),
  };
}
