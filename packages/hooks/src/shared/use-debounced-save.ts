import {
  createDebouncedSave,
  type DebouncedSave,
  type SaveState,
  type SendPatch,
} from '@velmora/core/save/debounced-save';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

/** One debounced save for a component, with the `send` of its newest draw. What waits is sent as it leaves. */
export function useDebouncedSave<Fields extends object>(
  send: SendPatch<Fields>,
): { state: SaveState } & Pick<DebouncedSave<Fields>, 'queue' | 'flush'> {
  const [save] = useState(() => createDebouncedSave<Fields>({ send }));
  const state = useStore(save.store, (now) => now.state);
  useEffect(() => save.setSend(send));
  useEffect(() => () => void save.flush(), [save]);
  return { state, queue: save.queue, flush: save.flush };
}
