import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { cardWithId, type ImageWorkspaceStore } from './image-workspace-store';

/** One card, or nothing once it is gone. */
export const useCard = (store: ImageWorkspaceStore, id: string): ImageCard | undefined =>
  useStore(store, (state) => cardWithId(state, id));

/** Another list only when a card comes or goes. */
export const useCardIds = (store: ImageWorkspaceStore): string[] =>
  useStore(
    store,
    useShallow(({ workspaces }) => workspaces.map(({ id }) => id)),
  );

export const useCards = (store: ImageWorkspaceStore) => useStore(store, ({ workspaces }) => workspaces);

export const useScrollRequest = (store: ImageWorkspaceStore) =>
  useStore(store, ({ scrollRequest }) => scrollRequest);
