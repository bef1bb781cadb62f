import type { UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';
import type { EditorAdapter } from '@velmora/editor/content-editor/editor-adapter';
import { EXAMPLE_PICTURE } from './example-bodies';

/** Keeps uploaded files in the page. It is slow on purpose, so that the progress of an upload can be seen. */
export const exampleAdapter: EditorAdapter = {
  uploadImage: keep,
  uploadFile: async (file, watch) => ({
    url: await keep(file, watch),
    name: file.name,
    size: file.size,
    mime: file.type,
  }),
  importImageFromUrl: async (address) => address,
  importFileFromUrl: async (url) => ({ url }),
  fetchBookmarkPreview: async (url) => ({
    url,
    title: '範例網頁',
    description: '範例不會連上網路，所以每個書籤都長這樣。',
    image: EXAMPLE_PICTURE,
    site: new URL(url).host,
  }),
};

async function keep(file: File, watch?: UploadWatch): Promise<string> {
  for (let percent = 10; percent <= 100; percent += 10) {
    await new Promise((resolve) => setTimeout(resolve, 200));
    watch?.onProgress?.(percent);
  }
  return `/${URL.createObjectURL(file)}`;
}
