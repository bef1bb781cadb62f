/*
 * Binds one view deletion flow to a mounted component and returns its state with its commands.
 * Changes are sent through the newest `sendChange`.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { useIsMounted } from '../shared/use-is-mounted';
import { useLatest } from '../shared/use-latest';
import { createViewDeletionFlow, type SendChange } from './view-deletion-flow';

export function useViewDeletionFlow<Change>(
  sendChange: SendChange<Change>,
  keyOf?: (change: Change) => unknown,
) {
  const latestSend = useLatest(sendChange);
  const isMounted = useIsMounted();
  // The flow is created once, so a later `keyOf` is ignored.
  const [{ store, ...commands }] = useState(() =>
    createViewDeletionFlow<Change>(
      (change, deletesViews) => latestSend.read()(change, deletesViews),
      keyOf,
      isMounted,
    ),
  );
  return { ...useStore(store), ...commands };
}
