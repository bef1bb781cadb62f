import { Marked, type MarkedExtension, type Token } from 'marked';
import { escapeHtml } from '../text/html-escape';
import { withLineFeeds } from '../text/line-breaks';
import { isSitePicture } from '../media-file/site-picture';
import { toVisibleText } from '../text/visible-text';
import { rememberLast } from '../async/remember-last';
import { openableAddress } from './bare-address';
import { bareAddressRule } from './bare-address-rule';
import { withEntitiesRead } from './character-references';
import { cjkEmphasisRule } from './cjk-emphasis-rule';
import { joinTableCellLineBreaks } from './join-table-cell-line-breaks';
import { createMarkdownBudget } from './markdown-budget';
import { mentionRule } from './mention-rule';
import { replyRule } from './reply-rule';
import { safeLinkAddress } from './safe-link-address';
import { siteBehindLink } from './site-behind-link';
import { tabTablesAsMarkdown } from './tab-tables';
import { typedSignsRule } from './typed-signs-rule';
import { serverPathRule } from './server-path-rule';
import { createUsedDefinitions } from './used-definitions';

export interface MarkdownOptions {
  /** The names that become mentions if there is an @ before them. */
  mentions?: readonly string[];
  /** The addresses at which the site stores pictures. Any other picture becomes a link. */
  pictureAddresses?: readonly string[];
  /** True for a text that the agent has written, who means each sign as Markdown. People often don't. */
  isReply?: boolean;
}

/** Within a line, a tab is as wide as a column of a table. At its start, that would be too wide for code. */
const INDENTING_TABS = /(?<=<(?:br|p)>)\t+/g;
/** Finds HTML with visible content. A message such as "#" or ">" alone is not meant as an empty heading or quote. */
const SHOWS_SOMETHING = /<(?:hr|img|input|pre)\b|>\s*[^<\s]/;

/**
 * Converts a chat message to HTML that is safe to insert. Customers from outside write these messages, so HTML tags are
 * shown as text, every address is checked by `safeLinkAddress`, and showing the message sends no request to another
 * host.
 */
export function parseMarkdown(text: string, options: MarkdownOptions = {}): string {
  try {
    const reader = readerFor(options);
    const html = reader.draw(reader.read(text));
    return SHOWS_SOMETHING.test(html) || text.trim() === '' ? html : asTypedParagraph(text);
  } catch {
    // The text would take too long to parse, or it is nested so deeply that the parser overflows the stack.
    return asTypedParagraph(text);
  }
}

/** The parsed blocks of a message. Empty if it takes too long to parse or is nested too deeply. */
export function markdownBlocksOf(text: string, options: MarkdownOptions = {}): Token[] {
  try {
    return readerFor(options).read(text);
  } catch {
    return [];
  }
}

export function isLineBreakTag(html: string): boolean {
  return /^<br\s*\/?>$/i.test(html);
}

// If a renderer returns false, the parser uses its default renderer, which escapes the text.
const safeHtml: MarkedExtension = {
  renderer: {
    code: showHiddenCharacters,
    codespan: showHiddenCharacters,

    html: ({ text, block }) => (block ? asTypedParagraph(text) : escapeHtml(text)),

    // After a typed <pre>, <code> or <script>, the parser marks text as escaped although it is not.
    text: (token) => ('escaped' in token && token.escaped ? escapeHtml(token.text) : false),

    // Within a table cell <br> is the only way to break a line, so it is allowed there.
    tablecell(cell) {
      cell.tokens = withLineBreaks(cell.tokens);
      return false;
    },

    // The browser would write 1. 2. 3. even if the person typed 1. 3. 4. or 1) 2) 3).
    list(list) {
      const numbers = list.items.map((item) => Number.parseInt(item.raw, 10));
      const isCounted = (step: number) => numbers.every((number, at) => number === numbers[0]! + at * step);
      // If every item has the same number, the browser should number them.
      const isNumbered = isCounted(1) || isCounted(0);
      const hasBrackets = /^\s*\d+\)/.test(list.raw);
      if (!list.ordered || (isNumbered && !hasBrackets)) return false;
      const items = list.items.map((item, at) =>
        this.listitem(item).replace('<li>', isNumbered ? '<li>' : `<li value="${numbers[at]}">`),
      );
      const start = isNumbered && list.start !== 1 ? ` start="${list.start}"` : '';
      return `<ol${start}${hasBrackets ? ' class="bracketed"' : ''}>\n${items.join('')}</ol>\n`;
    },
  },
};

/**
 * Shows the pictures of other hosts as links. The browser would request such a picture, so a message could send text to
 * its host in the address.
 */
function linksAndPictures(pictureAddresses: readonly string[]): MarkedExtension {
  const isForeign = (href: string) =>
    !isSitePicture(safeLinkAddress(withEntitiesRead(href)), pictureAddresses);

  return {
    renderer: {
      link({ raw, href, title, text, tokens, autolink }) {
        const address =
          autolink && HAS_USER_NAME.test(href)
            ? null
            : openableAddress(autolink ? href : withEntitiesRead(href));
        // Another link inside this one would end it.
        const inside = tokens.map((token) => {
          if (token.type !== 'image' || !isForeign(token.href)) return token;
          const name = (token.text || token.href) as string;
          return { type: 'text', raw: name, text: name };
        });
        if (address === null)
          return autolink ? escapeHtml(raw) : this.parser.parseInline(inside) + hiddenAddress(text, href);
        // The address of a picture in the link is not shown.
        const words = inside.map((token) => (token.type === 'image' ? '' : token.raw)).join('');
        const link = autolink
          ? linkTo(address, escapeHtml(text), title).replace('>', ' class="bare-address">')
          : linkTo(address, this.parser.parseInline(inside), title);
        const site = escapeHtml(siteBehindLink(address, autolink ? [] : [words, title ?? '']));
        if (site !== '') return link + site;
        // The brackets in 王小明 <ming@a.example> are part of the text.
        return raw.startsWith('<') && href.startsWith('mailto:') ? `&lt;${link}&gt;` : link;
      },

      image({ href, title, text }) {
        const address = openableAddress(withEntitiesRead(href));
        const words = escapeHtml(withEntitiesRead(text));
        if (address === null) return words;
        if (isForeign(href))
          return (
            linkTo(address, words || escapeHtml(address), title) +
            escapeHtml(siteBehindLink(address, [text, title ?? '']))
          );
        return `<img src="${escapeHtml(address)}" alt="${words}"${titleOf(title)} loading="lazy" referrerpolicy="no-referrer">`;
      },
    },
  };
}

/**
 * People run commands that others have sent them. Invisible characters, such as those that turn the reading direction,
 * could make a command look like another one.
 */
function showHiddenCharacters(code: { text: string }): false {
  code.text = toVisibleText(code.text);
  return false;
}

interface Reader {
  read(text: string): Token[];
  draw(blocks: Token[]): string;
}

const typedReaderOf = rememberLast((addresses: readonly string[]) => createReader(addresses, typedSignsRule));
const replyReaderOf = rememberLast((addresses: readonly string[]) => createReader(addresses, replyRule));
const NO_ADDRESSES: readonly string[] = [];

function readerFor({ mentions = [], pictureAddresses = NO_ADDRESSES, isReply }: MarkdownOptions): Reader {
  if (mentions.length === 0) return (isReply ? replyReaderOf : typedReaderOf)(pictureAddresses);
  return createReader(pictureAddresses, isReply ? replyRule : typedSignsRule, mentionRule(mentions));
}

function createReader(
  pictureAddresses: readonly string[],
  signsRule: MarkedExtension,
  ...rules: MarkedExtension[]
): Reader {
  const budget = createMarkdownBudget();
  const definitions = createUsedDefinitions();
  const marked = new Marked(
    { gfm: true, breaks: true },
    serverPathRule,
    cjkEmphasisRule,
    bareAddressRule,
    definitions.rule,
    signsRule,
    budget.rule,
    safeHtml,
    linksAndPictures(pictureAddresses),
    ...rules,
  );
  return {
    read(text) {
      budget.begin(text);
      const source = joinTableCellLineBreaks(tabTablesAsMarkdown(withLineFeeds(text)));
      return definitions.readWith(() => marked.lexer(source));
    },
    draw: (blocks) => marked.parser(blocks).replace(INDENTING_TABS, (tabs) => '    '.repeat(tabs.length)),
  };
}

function withLineBreaks(tokens: Token[]): Token[] {
  return tokens.map((token) => {
    if (token.type === 'html' && isLineBreakTag(token.raw)) return { type: 'br', raw: token.raw };
    return 'tokens' in token && token.tokens ? { ...token, tokens: withLineBreaks(token.tokens) } : token;
  });
}

function asTypedParagraph(text: string): string {
  return `<p>${escapeHtml(withLineFeeds(text.trim())).replaceAll('\n', '<br>')}</p>\n`;
}

function linkTo(address: string, words: string, title: string | null | undefined): string {
  return `<a href="${escapeHtml(address)}"${titleOf(title)} target="_blank" rel="noopener noreferrer">${toVisibleText(words)}</a>`;
}

/** In https://shop.example@a.example, the website is the second one. */
const HAS_USER_NAME = /^https?:\/\/[^/?#]*@/i;

/**
 * The address that is shown after a link that cannot be opened. Empty if the link's text already contains it, or if it
 * leads to another part of the same text.
 */
function hiddenAddress(words: string, href: string): string {
  return href === '' || /^[#?]/.test(href) || words.includes(href)
    ? ''
    : escapeHtml(`（${withEntitiesRead(href)}）`);
}

function titleOf(title: string | null | undefined): string {
  return title ? ` title="${escapeHtml(withEntitiesRead(title))}"` : '';
}
