import type { VideoCard } from '@velmora/core/media-editor/video-workspace/video-card';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { videoCardWithId, type VideoWorkspaceStore } from './video-workspace-store';

/** Returns the card, or undefined if it was removed. */
export const useVideoCard = (store: VideoWorkspaceStore, id: string): VideoCard | undefined =>
  useStore(store, (state) => videoCardWithId(state, id));

/** Only changes when a card is added or removed. */
export const useVideoCardIds = (store: VideoWorkspaceStore): string[] =>
  useStore(
    store,
    useShallow(({ cards }) => cards.map(({ id }) => id)),
  );

export const useVideoCards = (store: VideoWorkspaceStore) => useStore(store, ({ cards }) => cards);

export const useVideoScrollRequest = (store: VideoWorkspaceStore) =>
  useStore(store, ({ scrollRequest }) => scrollRequest);
