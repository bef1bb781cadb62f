import type { PageDriver } from '../tab-page/page-driver';
import { type DescribedElement, elementCaller } from '../tab-page/page-elements';
import { NAMED_KEYS, press, selectAll } from './keys';

/** Returns the editor's text without the parts that nobody can edit, such as a placeholder. */
const EDITABLE_TEXT = `function () {
  const texts = this.ownerDocument.createTreeWalker(this, NodeFilter.SHOW_TEXT);
  let text = '';
  while (texts.nextNode()) if (texts.currentNode.parentElement.isContentEditable) text += texts.currentNode.data;
  return text.trim();
}`;

/**
 * Selects everything in the editor. Chrome's own "Select All" fails in an editor that ends with a block which cannot
 * be edited. In an editor inside such a block it even moves the focus to the outer editor.
 */
const SELECT_REST = `function () {
  const selection = this.getRootNode().getSelection?.() ?? this.ownerDocument.getSelection();
  if (selection.type === 'Range' && !selection.isCollapsed && this.contains(selection.anchorNode)) return;
  this.focus();
  selection.selectAllChildren(this);
}`;

/** Clears the rich-text editor that has the focus. Throws if that is not possible. */
export async function clearEditor(
  driver: PageDriver,
  element: DescribedElement,
  frameId: string | undefined,
  platform: string,
): Promise<void> {
  const call = await elementCaller(driver, frameId, element.backendNodeId);
  const before = await call(EDITABLE_TEXT);
  await selectAll(driver, platform);
  if (before !== '') await call(SELECT_REST);
  await press(driver, NAMED_KEYS.backspace);
  if (before !== '' && (await call(EDITABLE_TEXT)) === before)
    throw new Error('The editor keeps its old text. Nothing was typed.');
}
