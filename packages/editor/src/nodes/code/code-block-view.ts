import type { Node as DocNode } from '@tiptap/pm/model';
import type { NodeView, ViewMutationRecord } from '@tiptap/pm/view';
import { icons } from '@velmora/core/look/icons';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { bodyButton, element } from '../element';

/** Resolves to whether the text was copied to the clipboard. */
export type CopyText = (text: string) => Promise<boolean>;

/** How long the check mark is shown after copying. */
const COPIED_MS = 1500;

/** A code block with a button that copies its text. */
export class CodeBlockView implements NodeView {
  readonly contentDOM = element('code', '');
  readonly #button = bodyButton('editor-code-copy', '複製程式碼');
  readonly dom = element('pre', 'editor-code', this.contentDOM, this.#button);
  #node: DocNode;
  #stopTimer = () => {};

  constructor(node: DocNode, copyText: CopyText, timers: Pick<Timers, 'after'> = systemTimers) {
    this.#node = node;
    this.dom.spellcheck = false;
    this.#tellLines();
    this.#button.contentEditable = 'false';
    this.#showCopied(false);
    this.#button.addEventListener('click', (event) => {
      event.preventDefault();
      void copyText(this.#node.textContent).then((isCopied) => {
        if (!isCopied) return;
        this.#showCopied(true);
        this.#stopTimer();
        this.#stopTimer = timers.after(COPIED_MS, () => this.#showCopied(false));
      });
    });
  }

  update(node: DocNode): boolean {
    if (node.type !== this.#node.type) return false;
    this.#node = node;
    this.#tellLines();
    return true;
  }

  stopEvent({ target }: Event): boolean {
    return target instanceof Node && this.#button.contains(target);
  }

  ignoreMutation({ target }: ViewMutationRecord): boolean {
    return this.#button.contains(target);
  }

  destroy(): void {
    this.#stopTimer();
  }

  /** Tells the styles how high the block will be, because it has no layout until it is near the visible area. */
  #tellLines(): void {
    this.dom.style.setProperty('--lines', String(this.#node.textContent.split('\n').length));
  }

  #showCopied(isCopied: boolean): void {
    this.#button.innerHTML = isCopied ? icons.check : icons.copy;
    this.#button.classList.toggle('is-copied', isCopied);
  }
}
