import type { Editor } from '@tiptap/core';
import type { EditorAdapter, Tell } from './editor-adapter';
import { completeAddress, type AskForAddress } from './link-commands';
import { ownMediaSrc } from '../paste-media/media-addresses';
import { holdBlockPlace } from './media/block-place';

/** Asks for an address, and inserts a bookmark card where the caret was, as soon as its preview has loaded. */
export async function openBookmark(
  editor: Editor,
  previews: Pick<EditorAdapter, 'fetchBookmarkPreview' | 'importImageFromUrl'>,
  warn: Tell,
  askForAddress: AskForAddress,
): Promise<void> {
  const typed = (await askForAddress('bookmark'))?.trim();
  if (!typed || editor.isDestroyed) return;

  const place = holdBlockPlace(editor);
  try {
    const address = completeAddress(typed) ?? typed;
    const { url, title, description, image, site } = await previews.fetchBookmarkPreview(address);
    // Only a copy on the site is shown. If the copying fails, the picture keeps its address, and the next paste tries
    // again.
    const copy = image && (await previews.importImageFromUrl(image).then(ownMediaSrc, () => image));
    await place.insert({ type: 'bookmark', attrs: { href: url, title, description, image: copy, site } });
  } catch {
    warn('無法讀取這個連結', '請確認網址是否正確，或稍後再試一次。');
  } finally {
    place.release();
  }
}
