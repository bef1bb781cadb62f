import { Marked, Tokenizer, type MarkedExtension, type Token } from 'marked';
import { escapeHtml } from '../html-escape';
import { withEntitiesRead } from './character-references';
import { CJK_PUNCTUATION_RANGES, cjkEmphasisRule } from './cjk-emphasis-rule';
import { joinTableCellLineBreaks } from './join-table-cell-line-breaks';
import { mentionRule } from './mention-rule';
import { REFUSED_ADDRESS, safeLinkAddress } from './safe-link-address';

export interface MarkdownOptions {
  /** The names that are drawn as mentions where an at sign stands before them. */
  mentions?: readonly string[];
}

/**
 * The HTML of a chat message, safe to set as it is. Customers from outside write here, so markup in the words
 * shows as typed, and every address goes through `safeLinkAddress`.
 */
export function parseMarkdown(text: string, options: MarkdownOptions = {}): string {
  try {
    return readerFor(options).parse(joinTableCellLineBreaks(text), { async: false });
  } catch {
    // The parser recurses, so thousands of nested quotes overflow its stack.
    return asTypedParagraph(text);
  }
}

/** The blocks that `parseMarkdown` draws; none for a text that it can only show as typed. */
export function markdownBlocksOf(text: string, options: MarkdownOptions = {}): Token[] {
  try {
    return readerFor(options).lexer(joinTableCellLineBreaks(text));
  } catch {
    return [];
  }
}

export function isLineBreakTag(html: string): boolean {
  return /^<br\s*\/?>$/i.test(html);
}

const CJK_PUNCTUATION = new RegExp(`[${CJK_PUNCTUATION_RANGES}]`);

/** Chinese puts no blank after an address, so a bare one ends at the first full-width mark. */
export const bareAddressRule: MarkedExtension = {
  tokenizer: {
    url(source) {
      const link = Tokenizer.prototype.url.call(this, source);
      const end = link?.raw.search(CJK_PUNCTUATION) ?? -1;
      return end < 0 ? link : Tokenizer.prototype.url.call(this, source.slice(0, end));
    },
  },
};

// A renderer that returns false leaves the token to the parser's own, which escapes what it writes.
const safeHtml: MarkedExtension = {
  renderer: {
    html: ({ text, block }) => (block ? asTypedParagraph(text) : escapeHtml(text)),

    // After a typed <pre>, <code> or <script> the parser marks text as escaped although it is not.
    text: (token) => ('escaped' in token && token.escaped ? escapeHtml(token.text) : false),

    link({ href, title, text, tokens, autolink }) {
      const address = safeLinkAddress(autolink ? href : withEntitiesRead(href));
      const words = autolink ? escapeHtml(text) : this.parser.parseInline(tokens);
      return `<a href="${escapeHtml(address)}"${titleOf(title)} target="_blank" rel="noopener noreferrer">${words}</a>`;
    },

    image({ href, title, text }) {
      const address = safeLinkAddress(withEntitiesRead(href));
      const words = escapeHtml(withEntitiesRead(text));
      if (address === REFUSED_ADDRESS) return words;
      return `<img src="${escapeHtml(address)}" alt="${words}"${titleOf(title)} loading="lazy" referrerpolicy="no-referrer">`;
    },

    // A cell has no other way to break a line, so here alone <br> is read as one.
    tablecell(cell) {
      cell.tokens = withLineBreaks(cell.tokens);
      return false;
    },
  },
};

const plainReader = createReader();

function readerFor({ mentions = [] }: MarkdownOptions): Marked {
  return mentions.length === 0 ? plainReader : createReader(mentionRule(mentions));
}

function createReader(...rules: MarkedExtension[]): Marked {
  return new Marked({ gfm: true, breaks: true }, cjkEmphasisRule, bareAddressRule, safeHtml, ...rules);
}

function withLineBreaks(tokens: Token[]): Token[] {
  return tokens.map((token) => {
    if (token.type === 'html' && isLineBreakTag(token.raw)) return { type: 'br', raw: token.raw };
    return 'tokens' in token && token.tokens ? { ...token, tokens: withLineBreaks(token.tokens) } : token;
  });
}

function asTypedParagraph(text: string): string {
  return `<p>${escapeHtml(text.trim()).replaceAll('\n', '<br>')}</p>\n`;
}

function titleOf(title: string | null | undefined): string {
  return title ? ` title="${escapeHtml(withEntitiesRead(title))}"` : '';
}
