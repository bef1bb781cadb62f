import type { ImageResult } from '@velmora/core/media-editor/image-workspace/image-card';
import { useState } from 'react';

const NONE: ReadonlySet<string> = new Set();

/**
 * Returns which results have loaded their picture. If a result is replaced, for example by 永久保存, it still counts as
 * loaded.
 */
export function useLoadedImages(results: readonly ImageResult[]) {
  const [{ seen, loaded }, setRecord] = useState({ seen: results, loaded: NONE });
  if (results !== seen) setRecord({ seen: results, loaded: isNewSet(seen, results) ? NONE : loaded });

  return {
    isImageLoaded: (id: string) => loaded.has(id),
    handleImageLoad: (id: string) =>
      setRecord((record) => ({ ...record, loaded: new Set(record.loaded).add(id) })),
  };
}

const isNewSet = ([before]: readonly ImageResult[], [first]: readonly ImageResult[]) =>
  before === undefined || (first !== undefined && first.id !== before.id);
