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
    /** Whether pictures of the card or its theme are still being converted. Generating has to wait for them. */
    converting: tiles.length + themeTiles.length > 0,
  };
}
