import type { Editor } from '@tiptap/core';
import type { Fragment, Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { isImportableFileHref, mediaSource, type MediaSource } from '../../paste-media/media-addresses';

/** The meta of a transaction whose pictures and files from other hosts must be copied to the site. */
export const IMPORTS_MEDIA = 'importsMedia';

/** The attribute with the address of a picture, by the name of the node. */
const PICTURE_ATTRIBUTES: Partial<Record<string, string>> = { image: 'src', bookmark: 'image' };

const pictureOf = ({ type, attrs }: Node): unknown => attrs[PICTURE_ATTRIBUTES[type.name] ?? ''];

export interface OutsidePicture {
  src: string;
  kind: Exclude<MediaSource, 'local'>;
}

/**
 * Returns the pictures and file links of a body that are not on the site, in document order and without duplicates.
 */
export function outsideMediaOf(
  doc: Node | Fragment,
  site: string,
): { images: OutsidePicture[]; fileHrefs: string[] } {
  const images = new Map<string, OutsidePicture>();
  const fileHrefs = new Set<string>();
  doc.descendants((node) => {
    const src = pictureOf(node);
    if (typeof src === 'string') {
      const kind = mediaSource(src, site);
      if (kind !== 'local') images.set(src, { src, kind });
    }
    const href: unknown = node.marks.find((mark) => mark.type.name === 'link')?.attrs.href;
    if (typeof href === 'string' && isImportableFileHref(href, site)) fileHrefs.add(href);
  });
  return { images: [...images.values()], fileHrefs: [...fileHrefs] };
}

export function swapImageSrc(editor: Editor, oldSrc: string, newSrc: string): void {
  changeEach(editor, (tr, node, pos) => {
    if (pictureOf(node) === oldSrc) tr.setNodeAttribute(pos, PICTURE_ATTRIBUTES[node.type.name]!, newSrc);
  });
}

export function swapLinkHref(editor: Editor, oldHref: string, newHref: string): void {
  changeEach(editor, (tr, node, pos) => {
    const link = node.marks.find(({ type, attrs }) => type.name === 'link' && attrs.href === oldHref);
    if (!link) return;
    // Otherwise, text that looks like the old address would automatically be linked to it again.
    tr.setMeta('preventAutolink', true);
    tr.addMark(pos, pos + node.nodeSize, link.type.create({ ...link.attrs, href: newHref }));
  });
}

export function removeImages(editor: Editor, srcs: ReadonlySet<string>): void {
  changeEach(editor, (tr, node, pos) => {
    if (node.type.name !== 'image' || !srcs.has(node.attrs.src)) return;
    tr.delete(tr.mapping.map(pos), tr.mapping.map(pos + node.nodeSize));
  });
}

/**
 * Goes through the body and makes all changes in one transaction, or none if nothing changes. They are no step of their
 * own, so an undo takes back the whole paste.
 */
function changeEach(
  { state, view }: Editor,
  change: (tr: Transaction, node: Node, pos: number) => void,
): void {
  const { tr } = state;
  state.doc.descendants((node, pos) => change(tr, node, pos));
  if (tr.docChanged) view.dispatch(tr.setMeta('addToHistory', false));
}
