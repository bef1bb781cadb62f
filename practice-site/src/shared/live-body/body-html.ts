import type { BodyNode } from '@velmora/core/document/body-doc';
import { escapeHtml } from '../site-page';

const TAGS = new Map(
  Object.entries({
    paragraph: 'p',
    heading: 'h2',
    blockquote: 'blockquote',
    codeBlock: 'pre',
    bulletList: 'ul',
    taskList: 'ul',
    orderedList: 'ol',
    listItem: 'li',
    taskItem: 'li',
    table: 'table',
    tableRow: 'tr',
    tableHeader: 'th',
    tableCell: 'td',
  }),
);

/** The Share Page shows the words in their blocks, without marks, pictures or links. */
export function htmlOf({ type, text = '', content = [] }: BodyNode): string {
  const inner = escapeHtml(text) + content.map(htmlOf).join('');
  const tag = TAGS.get(type);
  return tag ? `<${tag}>${inner}</${tag}>` : inner;
}
