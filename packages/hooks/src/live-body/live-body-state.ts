import type { MemberList } from '@velmora/core/web/collab/member-list';
import type { CollabParts } from '@velmora/editor/collab/collab-parts';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type LiveBodyParts = Pick<CollabParts, 'doc' | 'extensions'>;

/** The state of a live body for components. */
export interface LiveBodyState {
  parts: LiveBodyParts | null;
  /** Whether the saved body is in the editor. */
  bodyLoaded: boolean;
  /**
   * Whether the body contains something that the editor cannot show. It is then read-only, and the component must say
   * so.
   */
  isUndrawable: boolean;
  /** The other people who have the body open. Null until its channel is connected. */
  presence: MemberList | null;
  /** The agents and workflows that have just changed the body. Null until its channel is connected. */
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

/** Used at the first render, because a live body is only created after it. */
const NOT_MADE_YET = createLiveBodyStore();

export const useLiveBodyRead = (liveBody: StoreApi<LiveBodyState> | null | undefined): LiveBodyState =>
  useStore(liveBody ?? NOT_MADE_YET);
