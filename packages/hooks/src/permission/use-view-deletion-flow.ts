import { useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import { createViewDeletionFlow, type SendChange } from './view-deletion-flow';

export function useViewDeletionFlow<Change>(
  sendChange: SendChange<Change>,
  keyOf?: (change: Change) => unknown,
) {
  const latestSend = useLatest(sendChange);
  const [{ store, ...commands }] = useState(() =>
    createViewDeletionFlow<Change>((change, deletesViews) => latestSend.read()(change, deletesViews), keyOf),
  );
  return { ...useStore(store), ...commands };
}
