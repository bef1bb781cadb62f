import { logError } from '@velmora/core/http/log-error';
import type { VideoClip } from '@velmora/core/media-editor/video-workspace/video-card';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Returns the address of a picture with the first frame of the clip. */
export type GrabFrame = (url: string) => Promise<string>;

export interface ClipThumbnails {
  /** The addresses of the thumbnails by clip id. */
  thumbnails: ReadonlyMap<string, string>;
  /** Makes the missing thumbnails one after another. An empty list removes all of them. */
  sync(clips: readonly Pick<VideoClip, 'id' | 'url' | 'thumbnailUrl'>[]): Promise<void>;
}

/** The thumbnails of a card's clips. If the site sends none for a clip, the clip's first frame is used. */
export function createClipThumbnails(grabFrame: GrabFrame): StoreApi<ClipThumbnails> {
  const asked = new Set<string>();
  let timesEmptied = 0;

  return createStore<ClipThumbnails>()((set, get) => {
    const take = (id: string, picture: string) => {
      if (get().thumbnails.get(id) !== picture)
        set({ thumbnails: new Map(get().thumbnails).set(id, picture) });
    };

    return {
      thumbnails: new Map(),

      async sync(clips) {
        if (clips.length === 0) {
          asked.clear();
          timesEmptied += 1;
          set({ thumbnails: new Map() });
          return;
        }
        const timesEmptiedBefore = timesEmptied;
        for (const { id, url, thumbnailUrl } of clips) {
          if (thumbnailUrl) take(id, thumbnailUrl);
          if (thumbnailUrl || asked.has(id)) continue;
          asked.add(id);
          const picture = await grabFrame(url).catch((error: unknown) => {
            logError('Failed to extract thumbnail:', error);
            return null;
          });
          // The card was emptied, because it generates a new clip.
          if (timesEmptiedBefore !== timesEmptied) return;
          if (picture) take(id, picture);
          else asked.delete(id);
        }
      },
    };
  });
}
