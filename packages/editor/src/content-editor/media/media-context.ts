import type { Editor } from '@tiptap/core';
import type { UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';
import { convertHeicToJpeg } from '@velmora/core/web/platform/convert-heic-to-jpeg';
import type { EditorAdapter, Tell } from '../editor-adapter';

export interface MediaOptions {
  editor(): Editor | null;
  /** Called each time, because the adapter may change. */
  adapter(): EditorAdapter;
  /** The site's origin. The default is that of the page. */
  origin?: string;
  tell: Tell;
  log?(message: string, detail: Record<string, unknown>): void;
}

export type MediaContext = ReturnType<typeof createMediaContext>;

/** Creates what the uploads and the copies of one editor share. */
export function createMediaContext({ editor, adapter, origin, tell, log = console.log }: MediaOptions) {
  return {
    adapter,
    origin: origin ?? location.origin,
    tell,
    log: (message: string, detail: Record<string, unknown>) => log(`[editor media] ${message}`, detail),

    liveEditor(): Editor | null {
      const current = editor();
      return current && !current.isDestroyed ? current : null;
    },

    /**
     * All pictures from the device must be uploaded with this. It converts HEIC photos, which only Safari can show.
     */
    async uploadPicture(file: File, watch?: UploadWatch): Promise<string> {
      const picture = await convertHeicToJpeg(file);
      watch?.signal?.throwIfAborted();
      return adapter().uploadImage(picture, watch);
    },
  };
}

export function reasonOf(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}
