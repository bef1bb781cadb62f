import type { Editor } from '@tiptap/core';
import type { Node, Slice } from '@tiptap/pm/model';
import { isImageFile } from '@velmora/core/media-file/picture-file-kinds';
import { addUploadMark, removeUploadMark } from '../../nodes/upload-marks';
import { ownMediaSrc } from '../../paste-media/media-addresses';
import { dataUriToFile, nameFromUrl } from '../../paste-media/pasted-files';
import { compositionEnd } from './composition-end';
import { reasonOf, type MediaContext } from './media-context';
import {
  outsideMediaOf,
  removeImages,
  swapImageSrc,
  swapLinkHref,
  type OutsidePicture,
} from './outside-media';

/** Addresses are shortened in the log, because a data URL can have megabytes. */
const LOGGED_LENGTH = 120;

export interface PastedClipboard {
  files: readonly File[];
  types: readonly string[];
}

export interface OutsideMediaCopier {
  /**
   * Copies the pasted pictures and files that are on other hosts to the site. Must be called while the paste is being
   * handled, before its content is inserted.
   */
  copyMediaOfPaste(clipboard: PastedClipboard, pasted: Slice): void;
  /** Does the same after an import. */
  copyMediaOfImport(bodyBefore: Node): void;
}

export function createOutsideMediaCopier(context: MediaContext): OutsideMediaCopier {
  const beingCopied = new Set<string>();

  /**
   * Looks for media from other hosts in the whole body, because the pasted range is unknown: a picture that is pasted
   * into an empty line replaces that line. `earlier` are the addresses that were in the body before the paste.
   */
  async function copyOutsideMedia(
    { files, types }: PastedClipboard,
    earlier: ReadonlySet<string>,
  ): Promise<void> {
    const editor = context.liveEditor();
    if (!editor) return;
    const found = outsideMediaOf(editor.state.doc, context.origin);
    // If a picture with an unusable address was already in the body, it comes from another paste, perhaps by another
    // person, that is still being uploaded. This paste must neither remove it nor replace it with its own picture.
    const images = found.images.filter(({ src, kind }) => kind !== 'unusable' || !earlier.has(src));
    if (images.length + found.fileHrefs.length + files.length > 0) {
      context.log('looking at a paste', {
        clipboardTypes: types,
        images: images.map(loggedPicture),
        fileHrefs: found.fileHrefs,
        clipboardFiles: files.map(({ name, type, size }) => ({ name, type, size })),
      });
    }

    // While the body has an upload mark, the program asks before it closes the body. If only media that an earlier
    // paste could not copy is tried again, there is no mark, because nobody needs to wait for that.
    const mark = `copy-${crypto.randomUUID()}`;
    if (addressesOf({ ...found, images }).some((address) => !earlier.has(address)))
      addUploadMark(editor, mark, null);
    await copyPictures(editor, images, earlier, files.filter(isImageFile));
    for (const href of found.fileHrefs) {
      await once(editor, href, async () => {
        const { url } = await context.adapter().importFileFromUrl(href);
        await change(editor, () => swapLinkHref(editor, href, ownMediaSrc(url)));
      });
    }
    removeUploadMark(editor, mark);
  }

  async function copyPictures(
    editor: Editor,
    images: OutsidePicture[],
    earlier: ReadonlySet<string>,
    clipboardPictures: File[],
  ): Promise<void> {
    const lost = new Set<string>();
    for (const picture of images) {
      await once(editor, picture.src, async () => {
        const copy = await copyOf(picture, earlier.has(picture.src) ? [] : clipboardPictures);
        if (copy) return change(editor, () => swapImageSrc(editor, picture.src, ownMediaSrc(copy)));
        context.log('could not bring a picture in', loggedPicture(picture));
        if (picture.kind === 'unusable') lost.add(picture.src);
      });
    }
    if (lost.size === 0) return;
    await change(editor, () => {
      removeImages(editor, lost);
      context.tell(
        `有 ${lost.size} 張圖片無法複製過來`,
        '來源程式沒有把圖片檔一起給我們。請在來源程式對圖片按右鍵，選「複製圖片」，再貼一次。',
      );
    });
  }

  async function copyOf({ src, kind }: OutsidePicture, clipboardPictures: File[]): Promise<string | null> {
    // The page is not allowed to read a file from another host, so the site loads it. It cannot load a picture for
    // which the person had to sign in, such as one in a mail.
    if (kind === 'remote') {
      try {
        return await context.adapter().importImageFromUrl(src);
      } catch (failure) {
        if (clipboardPictures.length === 0) throw failure;
      }
    }
    const file = kind === 'data' ? dataUriToFile(src, nameFromUrl(src)) : clipboardPictures.shift();
    return file ? context.uploadPicture(file) : null;
  }

  /**
   * Calls `copy`, unless the address is already being copied. Otherwise two pastes shortly after each other would
   * upload the same file twice. If a copy fails, the old address stays.
   */
  async function once(editor: Editor, address: string, copy: () => Promise<void>): Promise<void> {
    if (editor.isDestroyed || beingCopied.has(address)) return;
    // A later paste may have copied it while this one was copying earlier addresses.
    const { images, fileHrefs } = outsideMediaOf(editor.state.doc, context.origin);
    if (!images.some(({ src }) => src === address) && !fileHrefs.includes(address)) return;

    beingCopied.add(address);
    try {
      await copy();
    } catch (failure) {
      context.log('could not keep a copy', {
        key: address.slice(0, LOGGED_LENGTH),
        reason: reasonOf(failure),
      });
    } finally {
      beingCopied.delete(address);
    }
  }

  return {
    copyMediaOfPaste(clipboard, { content }) {
      const editor = context.liveEditor();
      if (!editor) return;
      const earlier = new Set(addressesOf(outsideMediaOf(editor.state.doc, context.origin)));
      // A picture that the site could not load may be pasted again, this time with its file.
      for (const { src, kind } of outsideMediaOf(content, context.origin).images)
        if (kind === 'remote') earlier.delete(src);
      queueMicrotask(() => void copyOutsideMedia(clipboard, earlier));
    },
    copyMediaOfImport(bodyBefore) {
      const earlier = new Set(addressesOf(outsideMediaOf(bodyBefore, context.origin)));
      queueMicrotask(() => void copyOutsideMedia({ files: [], types: [] }, earlier));
    },
  };
}

const addressesOf = ({ images, fileHrefs }: ReturnType<typeof outsideMediaOf>): string[] => [
  ...images.map(({ src }) => src),
  ...fileHrefs,
];

async function change(editor: Editor, changeBody: () => void): Promise<void> {
  await compositionEnd(editor);
  if (!editor.isDestroyed) changeBody();
}

function loggedPicture({ kind, src }: OutsidePicture) {
  return { kind, src: src.slice(0, LOGGED_LENGTH) };
}
