import type { BodyDoc, BodyMark, BodyNode } from '@velmora/core/document/body-doc';

// Builders of a body's JSON, in the editor's schema.

type Inline = string | BodyNode;

export const doc = (...content: BodyNode[]): BodyDoc => ({ type: 'doc', content });

export const paragraph = (...words: Inline[]) => textBlock({ type: 'paragraph' }, words);

export const heading = (level: 1 | 2 | 3, words: string) =>
  textBlock({ type: 'heading', attrs: { level } }, [words]);

export const codeBlock = (language: string, ...lines: string[]) =>
  textBlock({ type: 'codeBlock', attrs: { language } }, [lines.join('\n')]);

export const quote = (words: string): BodyNode => ({ type: 'blockquote', content: [paragraph(words)] });

export const marked = (text: string, mark: string | BodyMark): BodyNode => ({
  type: 'text',
  marks: [typeof mark === 'string' ? { type: mark } : mark],
  text,
});

export const link = (text: string, href: string) =>
  marked(text, { type: 'link', attrs: { href, target: '_blank', rel: 'noopener noreferrer' } });

/** Alone in a paragraph it is a child page's block; inside a sentence it is a mention. */
export const pageLink = (pageId: string): BodyNode => ({ type: 'pageLink', attrs: { pageId } });

/** An item is its words, or its words and a list nested under them. */
type Item = string | [string, BodyNode];

export const bullets = (...items: Item[]): BodyNode => ({ type: 'bulletList', content: items.map(listItem) });

export const numbered = (...items: Item[]): BodyNode => ({
  type: 'orderedList',
  // The attributes are those that the editor saves. Otherwise, its copy of a restored body would differ and make a
  // second record in 版本紀錄.
  attrs: { start: 1, type: null },
  content: items.map(listItem),
});

/** Each task's words, and whether it is done. */
export const tasks = (items: Record<string, boolean>): BodyNode => ({
  type: 'taskList',
  content: Object.entries(items).map(([words, checked]) => ({
    type: 'taskItem',
    attrs: { checked },
    content: [paragraph(words)],
  })),
});

/** The first row is the header. */
export const table = (...rows: string[][]): BodyNode => ({
  type: 'table',
  content: rows.map((cells, at) => ({
    type: 'tableRow',
    content: cells.map((words) => ({
      type: at === 0 ? 'tableHeader' : 'tableCell',
      attrs: { colspan: 1, rowspan: 1 },
      content: [paragraph(words)],
    })),
  })),
});

/** The words of each top-level block. */
export const linesOf = (body: BodyDoc | null) => (body?.content ?? []).map(wordsOf);

const wordsOf = ({ text = '', content = [] }: BodyNode): string => text + content.map(wordsOf).join('');

function listItem(item: Item): BodyNode {
  const [words, ...nested] = typeof item === 'string' ? [item] : item;
  return { type: 'listItem', content: [paragraph(words), ...nested] };
}

function textBlock(block: BodyNode, words: Inline[]): BodyNode {
  const content = words
    .filter((each) => each !== '')
    .map((each) => (typeof each === 'string' ? { type: 'text', text: each } : each));
  return content.length > 0 ? { ...block, content } : block;
}
