import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { cardWithId, type ImageWorkspaceStore } from './image-workspace-store';

/** Returns the card, or undefined if it was removed. */
export const useCard = (store: ImageWorkspaceStore, id: string): ImageCard | undefined =>
  useStore(store, (state) => cardWithId(state, id));

/** Only changes when a card is added or removed. */
export const useCardIds = (store: ImageWorkspaceStore): string[] =>
  useStore(
    store,
    useShallow(({ workspaces }) => workspaces.map(({ id }) => id)),
  );

export const useCards = (store: ImageWorkspaceStore) => useStore(store, ({ workspaces }) => workspaces);

export const useScrollRequest = (store: ImageWorkspaceStore) =>
  useStore(store, ({ scrollRequest }) => scrollRequest);
