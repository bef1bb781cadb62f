import type { Editor } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';

const SHORT_NAMES: Record<string, string> = {
  bulletList: 'ul',
  orderedList: 'ol',
  taskList: 'checks',
  blockquote: 'quote',
  tableRow: 'row',
};

/**
 * A body in one line for each top-level block, such as `ul(one; two, checks(three))`. Semicolons separate items and
 * cells. With `withCaret`, a "|" stands at the caret.
 */
export function outlineOf({ state: { doc, selection } }: Editor, withCaret = false): string[] {
  const caret = withCaret && selection.empty ? selection.from : -1;

  function childrenOf(parent: Node, start: number): string[] {
    const lines: string[] = [];
    parent.forEach((child, offset) => lines.push(lineOf(child, start + offset)));
    return lines;
  }

  function lineOf(node: Node, pos: number): string {
    const { name } = node.type;
    if (node.isLeaf)
      return node.attrs.src || node.attrs.href ? `${name}(${node.attrs.src ?? node.attrs.href})` : name;
    if (node.isTextblock) {
      const letters = node.textBetween(0, node.content.size, '', '↵').split('');
      if (caret > pos && caret < pos + node.nodeSize) letters.splice(caret - pos - 1, 0, '|');
      return name === 'paragraph' ? letters.join('') : `${name}(${letters.join('')})`;
    }
    const children = childrenOf(node, pos + 1);
    if (/Item$|Cell$|Header$/.test(name)) return children.join(', ');
    return `${SHORT_NAMES[name] ?? name}(${children.join('; ')})`;
  }

  return childrenOf(doc, 0);
}

/** The document position of the first occurrence of these words. */
export function positionOf(editor: Editor, words: string): number {
  let found: number | undefined;
  editor.state.doc.descendants(({ text }, pos) => {
    if (text?.includes(words)) found ??= pos + text.indexOf(words);
  });
  if (found === undefined) throw new Error(`The body does not hold "${words}".`);
  return found;
}

export function caretBefore(editor: Editor, words: string): void {
  editor.commands.setTextSelection(positionOf(editor, words));
}

export function caretAfter(editor: Editor, words: string): void {
  editor.commands.setTextSelection(positionOf(editor, words) + words.length);
}

/** Selects from the start of `first` to the end of `last`. */
export function selectWords(editor: Editor, first: string, last = first): void {
  editor.commands.setTextSelection({
    from: positionOf(editor, first),
    to: positionOf(editor, last) + last.length,
  });
}
