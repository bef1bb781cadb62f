/*
 * Renders a body's node tree as an HTML string. `htmlOf` goes depth-first: each node wraps the
 * finished markup of its children according to its type. Text is escaped once, where it is read,
 * so strings passed on as `inner` or `html` are markup already and must not be escaped again,
 * whereas attribute values are raw until they are written out. Links from marks, files, bookmarks
 * and pages all pass through `linkHtml`, which decides whether an address may become a link.
 */
import type { BodyMark, BodyNode } from '@velmora/core/document/body-doc';
import { PAGE_SHARE_PREFIX } from '@velmora/core/document/page-share-rules';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';
import { escapeHtml } from '../site-page';

/** Returns the title of a page that everybody may read, and null for any other. */
export type PublicTitle = (pageId: string) => string | null;

/**
 * Nodes and marks share this map. Being a Map, it finds nothing for a type such as "constructor",
 * which a plain object would inherit.
 */
const TAGS = new Map(
  Object.entries({
    paragraph: 'p',
    blockquote: 'blockquote',
    codeBlock: 'pre',
    bulletList: 'ul',
    taskList: 'ul',
    orderedList: 'ol',
    listItem: 'li',
    table: 'table',
    tableRow: 'tr',
    tableHeader: 'th',
    tableCell: 'td',
    bold: 'strong',
    italic: 'em',
    strike: 's',
    underline: 'u',
    code: 'code',
  }),
);

/** A body as the Share Page shows it. The page asks no other host for anything, so foreign pictures are left out. */
export function htmlOf(node: BodyNode, publicTitle: PublicTitle = () => null): string {
  const { type, attrs = {}, text = '', content = [], marks = [] } = node;
  const inner = escapeHtml(text) + content.map((child) => htmlOf(child, publicTitle)).join('');
  const tag = TAGS.get(type);
  if (tag) return `<${tag}${spansOf(attrs)}>${inner}</${tag}>`;

  const words = (name: string) => textOf(attrs[name]);
  switch (type) {
    case 'text':
      // The first mark ends up innermost: bold, then italic gives `<em><strong>…</strong></em>`.
      return marks.reduce(markedHtml, inner);
    case 'heading': {
      // Levels move down by one, so level 1 becomes h2. A missing or non-numeric level counts as
      // 1, and h6 is the cap.
      const level = Math.min(6, 1 + (Number(attrs.level) || 1));
      return `<h${level}>${inner}</h${level}>`;
    }
    case 'taskItem':
      return `<li class="task"><input type="checkbox" disabled${attrs.checked === true ? ' checked' : ''}><div>${inner}</div></li>`;
    case 'hardBreak':
      return '<br>';
    case 'horizontalRule':
      return '<hr>';
    case 'image':
      // Just one leading slash is accepted. Browsers read `//host/a.png` and `/\host/a.png` as
      // addresses on another host, so those are dropped like full addresses.
      return /^\/(?![/\\])/.test(words('src'))
        ? `<img src="${escapeHtml(words('src'))}" alt="${escapeHtml(words('alt'))}">`
        : '';
    case 'fileBlock':
      return `<p>${linkHtml(words('href'), escapeHtml(words('name')))}</p>`;
    case 'bookmark':
      return `<p>${linkHtml(words('href'), escapeHtml(words('title') || words('href')))}</p>`;
    case 'pageLink': {
      // Compared with null below, so a public page with an empty title still gets its link.
      const title = publicTitle(words('pageId'));
      return title === null
        ? '私人頁面'
        : linkHtml(PAGE_SHARE_PREFIX + encodeURIComponent(words('pageId')), escapeHtml(title));
    }
    default:
      // Types without markup of their own, such as the root `doc`, contribute just their children.
      return inner;
  }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/**
 * A missing or non-numeric span becomes NaN, which is not above 1, so no attribute is written.
 */
const spansOf = (attrs: Record<string, unknown>) =>
  ['colspan', 'rowspan']
    .map((name) => (Number(attrs[name]) > 1 ? ` ${name}="${Number(attrs[name])}"` : ''))
    .join('');

function markedHtml(html: string, { type, attrs }: BodyMark): string {
  if (type === 'link') return linkHtml(textOf(attrs?.href), html);
  const tag = TAGS.get(type);
  return tag ? `<${tag}>${html}</${tag}>` : html;
}

function linkHtml(href: string, html: string): string {
  const address = safeLinkAddress(href);
  return address === REFUSED_ADDRESS ? html : `<a href="${escapeHtml(address)}">${html}</a>`;
}
