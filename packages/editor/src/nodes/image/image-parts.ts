/*
 * Builds the elements of a picture once and redraws them in place for each new set of attributes.
 * `buildParts` returns the elements so that the view can attach its listeners, and `drawParts`
 * changes only their properties and the icon of the align button. The listeners therefore survive
 * every redraw.
 */
import type { Attrs } from '@tiptap/pm/model';
import { icons } from '@velmora/core/look/icons';
import { bodyButton, element } from '../element';
import { textOf } from '../node-attributes';
import { drawLatestSrc, type PictureSource } from './draw-latest-src';
import { IMAGE_ALIGNS, parseWidth, toImageAlign } from './image-block-rules';

/** The class of every part of a picture whose events the editor must ignore. */
export const CONTROL_CLASS = 'editor-image-control';

const ALIGN_LABELS = { left: '靠左', center: '置中', right: '靠右' };
const ALIGN_ICONS = { left: icons.alignLeft, center: icons.alignCenter, right: icons.alignRight };

export type ImageParts = ReturnType<typeof buildParts>;

export function buildParts() {
  const img = element('img', '');
  const bars = {
    left: element('span', `${CONTROL_CLASS} editor-image-bar is-left`),
    right: element('span', `${CONTROL_CLASS} editor-image-bar is-right`),
  };
  const alignButton = bodyButton(`${CONTROL_CLASS} editor-image-align`, '對齊方式');
  const options = IMAGE_ALIGNS.map((align) => {
    const option = bodyButton('', ALIGN_LABELS[align]);
    // The button carries its own alignment, which a click reads back and `drawParts` compares with
    // that of the node.
    option.dataset.align = align;
    option.innerHTML = ALIGN_ICONS[align];
    return option;
  });
  const popover = element('span', `${CONTROL_CLASS} editor-image-popover`, ...options);
  popover.hidden = true;

  const frame = element('div', 'editor-image-frame', img, bars.left, bars.right, alignButton, popover);
  const wrapper = element('div', 'editor-image', frame);
  wrapper.contentEditable = 'false';
  return { wrapper, frame, img, bars, alignButton, popover, options };
}

export function drawParts(parts: ImageParts, attrs: Attrs, pictureSource: PictureSource): void {
  const { wrapper, frame, img, alignButton, options } = parts;
  // This also runs when only the width or alignment has changed. `drawLatestSrc` returns early for
  // the address it was last asked for, so the picture is not loaded again.
  drawLatestSrc(img, pictureSource, textOf(attrs.src));
  img.alt = textOf(attrs.alt);
  if (attrs.title) img.title = textOf(attrs.title);
  else img.removeAttribute('title');

  const width = parseWidth(textOf(attrs.width));
  // A stored 320 becomes `320px`. Null and 0 clear the inline width, including one left by a drag,
  // and leave the size to the styles.
  frame.style.width = width ? `${width}px` : '';

  const align = toImageAlign(attrs.align);
  wrapper.dataset.align = align;
  alignButton.innerHTML = ALIGN_ICONS[align];
  for (const option of options) {
    const isActive = option.dataset.align === align;
    option.classList.toggle('is-active', isActive);
    option.ariaPressed = String(isActive);
  }
}
