import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import { useStore } from 'zustand';
import {
  cardPicturesKey,
  pendingFor,
  type PendingPictures,
  type PendingTile,
  themePicturesKey,
} from './pending-pictures';

export const usePendingTiles = (pending: PendingPictures, list: string): readonly PendingTile[] =>
  useStore(pending, (state) => pendingFor(state, list));

export function useCardPictures(
  pending: PendingPictures,
  { id, localImages, styleThemeId }: Pick<ImageCard, 'id' | 'localImages' | 'styleThemeId'>,
) {
  const tiles = usePendingTiles(pending, cardPicturesKey(id));
  const themeTiles = usePendingTiles(pending, themePicturesKey(styleThemeId));
  return {
    pending: tiles,
    count: localImages.length + tiles.length,
    /** A make has to wait for the pictures of the card and of its theme. */
    converting: tiles.length + themeTiles.length > 0,
  };
}
