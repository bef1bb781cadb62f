import type { MemberList } from '@velmora/core/web/collab/member-list';
import type { CollabParts } from '@velmora/editor/collab/collab-parts';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type LiveBodyParts = Pick<CollabParts, 'doc' | 'extensions'>;

/** What a screen reads of a live body. */
export interface LiveBodyState {
  parts: LiveBodyParts | null;
  /** False until the saved body is in the editor. */
  bodyLoaded: boolean;
  /** The body holds what no editor can draw. It takes no edits then, and the host must say so. */
  isUndrawable: boolean;
  presence: MemberList | null;
  writers: MemberList | null;
}

export const createLiveBodyStore = () =>
  createStore<LiveBodyState>()(() => ({
    parts: null,
    bodyLoaded: false,
    isUndrawable: false,
    presence: null,
    writers: null,
  }));

/** A live body is made after the first draw, which reads this one. */
const NOT_MADE_YET = createLiveBodyStore();

export function useLiveBodyRead(liveBody: StoreApi<LiveBodyState> | null | undefined): LiveBodyState {
  const store = liveBody ?? NOT_MADE_YET;
  return {
    parts: useStore(store, (state) => state.parts),
    bodyLoaded: useStore(store, (state) => state.bodyLoaded),
    isUndrawable: useStore(store, (state) => state.isUndrawable),
    presence: useStore(store, (state) => state.presence),
    writers: useStore(store, (state) => state.writers),
  };
}
