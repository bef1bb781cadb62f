/*
 * Extends Tiptap's image node with a width, an alignment and a live view. The stored address has
 * two ways out: `renderHTML` writes the result of `ownMediaSrc`, while the view loads what
 * `pictureSource` returns. Alignment is checked both when it is read and when it is written, so an
 * unknown value becomes the default.
 */
import { Image, type ImageOptions } from '@tiptap/extension-image';
import { drawnMediaSrc, ownMediaSrc } from '../../paste-media/media-addresses';
import { textAttribute, textOf } from '../node-attributes';
import type { PictureSource } from './draw-latest-src';
import { DEFAULT_IMAGE_ALIGN, parseWidth, toImageAlign } from './image-block-rules';
import { imageBlockView } from './image-block-view';

export interface ImageBlockOptions extends ImageOptions {
  pictureSource: PictureSource;
}

/** A picture as a separate block, with a width and an alignment. */
export const ImageBlock = Image.extend<ImageBlockOptions>({
  addOptions: () => ({
    ...Image.options,
    allowBase64: true,
    pictureSource: (src) => drawnMediaSrc(src, (path) => path),
  }),

  addAttributes: () => ({
    src: {
      ...textAttribute('src', 'src'),
      renderHTML: ({ src }) => ({ src: ownMediaSrc(textOf(src)) || null }),
    },
    alt: textAttribute('alt', 'alt'),
    title: textAttribute('title', 'title'),
    width: {
      default: null,
      // The attribute goes before the style. With `100%` in the attribute and `320px` in the
      // style, the first gives null and the result is 320.
      parseHTML: (img) => parseWidth(img.getAttribute('width')) ?? parseWidth(img.style.width),
      renderHTML: ({ width }) => ({ width: parseWidth(textOf(width)) || null }),
    },
    align: {
      default: DEFAULT_IMAGE_ALIGN,
      parseHTML: (img) => toImageAlign(img.getAttribute('data-align')),
      renderHTML: ({ align }) => ({ 'data-align': toImageAlign(align) }),
    },
  }),

  addNodeView() {
    return imageBlockView(this.options.pictureSource);
  },
});
