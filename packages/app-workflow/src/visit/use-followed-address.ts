import { earlyIds } from '@velmora/core/http/early-ids';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import { useConnectivity } from '@velmora/hooks/platform/connectivity-context';
import { NOT_OPENED } from '@velmora/hooks/workflow/editor-store';
import { useEffect, useLayoutEffect } from 'react';
import type { VisitStores } from './use-visit-stores';

/**
 * Opens the workflow in the address. The previous run is removed before the next paint, so that it is never shown on
 * the new graph.
 */
export function useFollowedAddress(
  { editor, settings, dialogs, watched: { flows, stream, oldGraph, runList } }: VisitStores,
  openId: string | null,
): void {
  // A new workflow stays open when the site gives it its id.
  const firstId = openId && earlyIds.firstId(openId);
  useLayoutEffect(() => {
    flows.forget();
    stream.leave();
    oldGraph.getState().leave();
    dialogs.getState().close();
    settings.getState().cancel();
    editor.getState().followAddress(firstId && earlyIds.currentId(firstId));
  }, [editor, settings, dialogs, flows, stream, oldGraph, firstId]);

  const connectivity = useConnectivity();
  useEffect(
    () =>
      watchBackOnline(connectivity, () => {
        const { openId: id, error, open, typesFailed, nodeTypesRead } = editor.getState();
        if (error === NOT_OPENED && id) void open(id);
        if (typesFailed) void nodeTypesRead();
      }),
    [editor, connectivity],
  );

  useEffect(
    () =>
      editor.subscribe(({ workflow }, before) => {
        if (workflow?.id !== before.workflow?.id) runList.getState().forget();
        // Without the right to change the permissions, their window is empty. It must be closed, because it would
        // appear again by itself if the person got that right back.
        if (workflow?.permissions === undefined) dialogs.getState().close('permissions');
      }),
    [editor, dialogs, runList],
  );
}
