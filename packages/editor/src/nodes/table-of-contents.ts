/*
 * Keeps a block of buttons in step with the document's headings. After each transaction, a changed
 * document is walked again, but the buttons are only rebuilt if a level or text differs. Drawing
 * and clicking share the `headings` array, so buttons that were kept still scroll to current
 * positions.
 */
import { Node, type Editor } from '@tiptap/core';
import type { Node as DocNode } from '@tiptap/pm/model';
import type { NodeView } from '@tiptap/pm/view';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { bodyButton, element } from './element';

const TOC_MARK = 'data-editor-toc';

/**
 * Lists the body's headings, and scrolls to a heading when it is clicked. The headings themselves are not stored in
 * it.
 */
export const TableOfContents = Node.create({
  name: 'tableOfContents',
  group: 'block',
  atom: true,
  draggable: true,
  parseHTML: () => [{ tag: `div[${TOC_MARK}]` }],
  renderHTML: () => ['div', { [TOC_MARK]: '' }],
  renderMarkdown: () => '',
  addNodeView:
    () =>
    ({ editor, view }) =>
      contentsView(editor, view.state.doc),
});

interface Heading {
  level: number;
  text: string;
  pos: number;
}

function contentsView(editor: Editor, firstDoc: DocNode): NodeView {
  const dom = element('div', 'editor-toc');
  dom.setAttribute(TOC_MARK, '');
  dom.contentEditable = 'false';
  let headings: Heading[] = [];

  function draw(doc: DocNode): void {
    const before = headings;
    // Replaced before the early return below, or the kept buttons would scroll to old positions.
    headings = headingsOf(doc);
    // Most changes only move the headings, and the buttons find their positions when they are clicked.
    if (dom.hasChildNodes() && holdsSameData(shownOf(before), shownOf(headings))) return;

    const topLevel = Math.min(...headings.map(({ level }) => level));
    const buttons = headings.map(({ level, text }, index) => {
      const button = bodyButton('editor-toc-entry');
      button.textContent = text || '未命名標題';
      // Indents relative to the highest heading present: if that is level 2, it gets 0.5rem and a
      // level 3 gets 1.4rem.
      button.style.paddingLeft = `${(5 + 9 * (level - topLevel)) / 10}rem`;
      button.addEventListener('mousedown', (event) => event.stopPropagation());
      button.addEventListener('click', () => scrollTo(headings[index]));
      return button;
    });
    // The title is drawn even without headings, so `dom` is empty only before the first drawing.
    dom.replaceChildren(
      element('div', 'editor-toc-title', '目錄'),
      ...(buttons.length > 0 ? buttons : [element('div', 'editor-toc-empty', '加入標題後，這裡會列出目錄')]),
    );
  }

  function scrollTo(heading: Heading | undefined): void {
    const drawn = heading && editor.view.nodeDOM(heading.pos);
    if (drawn instanceof Element) drawn.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }

  // Does not use the update event, because the document can also change without one.
  let drawnDoc = firstDoc;
  function follow(): void {
    // Documents are immutable, so a transaction that only moves the selection ends here.
    if (editor.state.doc === drawnDoc) return;
    drawnDoc = editor.state.doc;
    draw(drawnDoc);
  }

  draw(firstDoc);
  editor.on('transaction', follow);
  return {
    dom,
    // Keeps this view and its buttons, as nothing shown comes from the node itself.
    update: (node) => node.type.name === TableOfContents.name,
    stopEvent: ({ target }) => target instanceof HTMLButtonElement,
    // Otherwise ProseMirror would react to the changes that `draw` makes.
    ignoreMutation: () => true,
    destroy: () => editor.off('transaction', follow),
  };
}

function headingsOf(doc: DocNode): Heading[] {
  const headings: Heading[] = [];
  doc.descendants((node, pos) => {
    if (node.type.name === 'heading') {
      headings.push({ level: Number(node.attrs.level) || 1, text: node.textContent, pos });
    }
    // Enters quotes and lists, but not the text of a line.
    return !node.isTextblock;
  });
  return headings;
}

/**
 * Leaves out `pos`, so typing above a heading does not rebuild the buttons.
 */
function shownOf(headings: readonly Heading[]) {
  return headings.map(({ level, text }) => [level, text]);
}
