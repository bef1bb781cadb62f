import { getMarkRange, type Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';

export type AddressPurpose = 'link' | 'bookmark';

/** Asks the person for an address. An empty response, or none, means that they cancelled. */
export type AskForAddress = (purpose: AddressPurpose) => Promise<string | null | undefined>;

/** Asks for an address and links the selected words to it. With no words selected, the address is written out. */
export async function openLink(editor: Editor, askForAddress: AskForAddress): Promise<void> {
  const typed = (await askForAddress('link'))?.trim();
  const href = typed && completeAddress(typed);
  if (!href || editor.isDestroyed || !editor.isEditable) return;

  const chain = editor.chain().focus();
  if (!editor.state.selection.empty) chain.setLink({ href });
  else if (editor.isActive('link')) chain.extendMarkRange('link').setLink({ href });
  else
    chain
      .insertContent({ type: 'text', text: typed, marks: [{ type: 'link', attrs: { href } }] })
      .unsetMark('link');
  chain.run();
}

/** Gives the link around a position another address. An empty text takes the link off. */
export function setLinkUrlAt(editor: Editor, pos: number, address: string): void {
  if (address.trim() === '') return removeLinkAt(editor, pos);
  const href = completeAddress(address);
  const link = linkAt(editor, pos);
  if (!href || !link) return;
  const mark = link.mark.type.create({ ...link.mark.attrs, href });
  dispatchByHand(editor, editor.state.tr.addMark(link.from, link.to, mark));
}

export function removeLinkAt(editor: Editor, pos: number): void {
  const link = linkAt(editor, pos);
  if (link) dispatchByHand(editor, editor.state.tr.removeMark(link.from, link.to, link.mark.type));
}

/** Makes what a person typed, such as "example.com", an address that can be opened. Null for an unsafe one. */
export function completeAddress(typed: string): string | null {
  const text = typed.trim();
  if (text === '') return null;
  if (text.startsWith('//')) return `https:${text}`;
  if (/^[/#]/.test(text)) return text;
  if (/^[^\s/:@]+@[^\s/:@]+$/.test(text)) return `mailto:${text}`;

  const hasScheme = /^[^/?#]*:/.test(text) && (/^tel:/i.test(text) || !/^[^/?#:]+:\d+(?:[/?#]|$)/.test(text));
  const address = safeLinkAddress(hasScheme ? text : `https://${text}`);
  return address === REFUSED_ADDRESS ? null : address;
}

/** The span and the mark of the link around a position. */
export function linkAt({ state: { doc, schema } }: Editor, pos: number) {
  const type = schema.marks.link;
  if (!type || pos < 0 || pos > doc.content.size) return null;
  // The letter before the position comes first: behind a link of one letter another link may begin.
  const $pos = doc.resolve(pos);
  const before = type.isInSet($pos.nodeBefore?.marks ?? []);
  const mark = before ?? type.isInSet($pos.nodeAfter?.marks ?? []);
  const range = mark && getMarkRange(before ? doc.resolve(pos - 1) : $pos, type, mark.attrs);
  return mark && range ? { ...range, mark } : null;
}

/** Keeps Tiptap from linking words that look like an address again. */
function dispatchByHand(editor: Editor, tr: Transaction): void {
  editor.view.dispatch(tr.setMeta('preventAutolink', true));
}
