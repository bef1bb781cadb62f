import { getMarkRange, isNodeSelection, type Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';
import { writeBehindBlock } from './caret-after-change';

export type AddressPurpose = 'link' | 'bookmark';

/** Asks the person for an address. An empty result, or none, means that they cancelled. */
export type AskForAddress = (purpose: AddressPurpose) => Promise<string | null | undefined>;

/**
 * Asks for an address and links the selected text to it. If no text is selected, changes the link at the caret, or
 * inserts the address itself if there is none.
 */
export async function openLink(editor: Editor, askForAddress: AskForAddress): Promise<void> {
  const typed = (await askForAddress('link'))?.trim();
  const href = typed && completeAddress(typed);
  if (!href || editor.isDestroyed || !editor.isEditable) return;

  const { selection } = editor.state;
  const chain = editor.chain().focus();
  const isPickedBlock = isNodeSelection(selection) && selection.node.isBlock;
  if (isPickedBlock) {
    // A picture has no text that could be linked, so the address is written below it.
    chain.command(({ tr }) => {
      writeBehindBlock(tr, selection.to, selection.to);
      return true;
    });
  }
  if (!selection.empty && !isPickedBlock) chain.setLink({ href });
  else if (editor.isActive('link')) chain.extendMarkRange('link').setLink({ href });
  else
    chain
      .insertContent({ type: 'text', text: typed, marks: [{ type: 'link', attrs: { href } }] })
      .unsetMark('link');
  chain.run();
}

/** Changes the address of the link at a position. An empty text removes the link. */
export function setLinkUrlAt(editor: Editor, pos: number, address: string): void {
  if (address.trim() === '') return removeLinkAt(editor, pos);
  const href = completeAddress(address);
  const link = linkAt(editor, pos);
  if (!href || !link) return;
  const mark = link.mark.type.create({ ...link.mark.attrs, href });
  dispatchWithoutAutolink(editor, editor.state.tr.addMark(link.from, link.to, mark));
}

export function removeLinkAt(editor: Editor, pos: number): void {
  const link = linkAt(editor, pos);
  if (link) dispatchWithoutAutolink(editor, editor.state.tr.removeMark(link.from, link.to, link.mark.type));
}

/**
 * Completes what a person has typed, such as "example.com", to an address that can be opened. Returns null for an
 * empty or unsafe one.
 */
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

/** Returns the range and the mark of the link at a position. */
export function linkAt({ state: { doc, schema } }: Editor, pos: number) {
  const type = schema.marks.link;
  if (!type || pos < 0 || pos > doc.content.size) return null;
  // The letter before the position is checked first, because after a link of one letter another link may begin.
  const $pos = doc.resolve(pos);
  const before = type.isInSet($pos.nodeBefore?.marks ?? []);
  const mark = before ?? type.isInSet($pos.nodeAfter?.marks ?? []);
  const range = mark && getMarkRange(before ? doc.resolve(pos - 1) : $pos, type, mark.attrs);
  return mark && range ? { ...range, mark } : null;
}

/** Prevents Tiptap from automatically linking text that looks like an address again. */
function dispatchWithoutAutolink(editor: Editor, tr: Transaction): void {
  editor.view.dispatch(tr.setMeta('preventAutolink', true));
}
