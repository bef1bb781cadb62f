/*
 * Binds the functions that turn a result into a design or keep it to the stores of the media
 * editor and the media files, so that a component passes only the request or the ids.
 */
import { useMemo } from 'react';
import { useMediaFiles } from '../../media-file/use-media-files';
import { useMediaEditor } from '../frame/media-editor-context';
import { designFromResult, type DesignRequest, keepResult } from './card-results';

/** The actions of the buttons below a result. They never reject. */
export function useCardResults() {
  const { imageCards: cards, http, defaultModelId, notify } = useMediaEditor().stores;
  const mediaFiles = useMediaFiles();
  // The same functions are returned until one of these dependencies changes.
  return useMemo(() => {
    const work = { cards, mediaFiles, now: Date.now, defaultModelId, say: notify };
    return {
      design: (request: DesignRequest) => designFromResult(work, request),
      keepResult: (cardId: string, imageId: string, assetId: string) =>
        keepResult({ cards, http }, cardId, imageId, assetId),
    };
  }, [cards, mediaFiles, http, defaultModelId, notify]);
}
