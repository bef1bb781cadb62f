import type { VideoClip } from '@velmora/core/media-editor/video-workspace/video-card';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createClipThumbnails, type GrabFrame } from './clip-thumbnails';

/** The thumbnails of a card's clips by clip id. Later changes of `grabFrame` are ignored. */
export function useClipThumbnails(
  clips: readonly VideoClip[],
  grabFrame: GrabFrame,
): ReadonlyMap<string, string> {
  const [store] = useState(() => createClipThumbnails(grabFrame));
  useEffect(() => void store.getState().sync(clips), [store, clips]);
  return useStore(store, ({ thumbnails }) => thumbnails);
}
