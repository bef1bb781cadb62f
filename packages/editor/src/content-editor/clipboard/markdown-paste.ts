import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { isTableSeparator } from '@velmora/core/markdown/join-table-cell-line-breaks';

/** HTML with only these tags is plain text in a wrapper, as terminals and text editors copy it. */
const PLAIN_HTML_TAGS = new Set('html head body title meta link style div span p br font'.split(' '));
const CODE_HTML_TAGS = new Set(['pre', 'code']);

const MARKDOWN_LINE_PATTERNS = [
  /^ {0,3}#{1,6}\s/,
  /^ {0,3}>\s?\S/,
  /^ {0,3}(?:```|~~~)/,
  /^\s*[-*+]\s+\S/,
  /^\s*\d{1,3}[.)]\s+\S/,
  /^ {0,3}([-*_])\s*\1\s*\1[\s*_-]*$/,
];

/** Single stars and double underscores are not included, because they are common in prose and code. */
const MARKDOWN_INLINE_PATTERNS = [/\*\*[^*\n]+\*\*/, /`[^`\n]+`/, /\[[^[\]\n]*\]\([^)\s]{1,2000}\)/];

/** The start of a web page or component. Read as Markdown, it would lose its tags. */
const SOURCE_START = /^\s*<(?:!doctype|html|\?xml|\?php|script|style|template)\b/i;

/** Whether the plain text of a paste is Markdown source, and so has more information than its HTML. */
export function shouldPasteAsMarkdown(html: string, text: string): boolean {
  // In text from this or a similar editor, a "-" or "#" that is still there is meant as text.
  if (html.includes('data-pm-slice')) return false;
  const tags = tagNames(html);
  if (tags.every((tag) => PLAIN_HTML_TAGS.has(tag))) return looksLikeMarkdown(text);
  // When a table is copied from a page, its text has no separator row. So if there is one, the text is Markdown
  // source, even if another program has added formatting.
  return holdsMarkdownTable(text) && !tags.some((tag) => CODE_HTML_TAGS.has(tag));
}

function tagNames(html: string): string[] {
  return [...html.matchAll(/<\s*(?:\/\s*)?([a-z][a-z\d:-]*)/gi)].map((match) => match[1]!.toLowerCase());
}

function looksLikeMarkdown(text: string): boolean {
  if (SOURCE_START.test(text)) return false;
  return (
    holdsMarkdownTable(text) ||
    linesOf(text).some((line) => MARKDOWN_LINE_PATTERNS.some((pattern) => pattern.test(line))) ||
    MARKDOWN_INLINE_PATTERNS.some((pattern) => pattern.test(text))
  );
}

function holdsMarkdownTable(text: string): boolean {
  return linesOf(text).some(
    (line, index, lines) => line.includes('|') && isTableSeparator(lines[index + 1] ?? ''),
  );
}

function linesOf(text: string): string[] {
  return withLineFeeds(text).split('\n');
}
