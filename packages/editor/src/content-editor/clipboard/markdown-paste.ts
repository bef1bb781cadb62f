import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { isTableSeparator } from '@velmora/core/markdown/join-table-cell-line-breaks';

/** HTML of these tags alone is plain text in a wrapper, as a terminal or a text editor copies it. */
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

/** A single star and double underscores are left out: prose and code are full of them. */
const MARKDOWN_INLINE_PATTERNS = [/\*\*[^*\n]+\*\*/, /`[^`\n]+`/, /\[[^[\]\n]*\]\([^)\s]{1,2000}\)/];

/** Whether the text side of a paste is Markdown source, and so says more than its HTML side. */
export function shouldPasteAsMarkdown(html: string, text: string): boolean {
  const tags = tagNames(html);
  if (tags.every((tag) => PLAIN_HTML_TAGS.has(tag))) return looksLikeMarkdown(text);
  // Copying a drawn table never gives a separator row, so one shows source even inside another program's markup.
  return holdsMarkdownTable(text) && !tags.some((tag) => CODE_HTML_TAGS.has(tag));
}

function tagNames(html: string): string[] {
  return [...html.matchAll(/<\s*(?:\/\s*)?([a-z][a-z\d:-]*)/gi)].map((match) => match[1]!.toLowerCase());
}

function looksLikeMarkdown(text: string): boolean {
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
