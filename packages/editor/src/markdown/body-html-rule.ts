import { escapeHtml } from '@velmora/core/text/html-escape';
import type { MarkedExtension, Token, Tokens } from 'marked';

/** The tags whose format or text a body can contain. Any other tag, such as the <T> of Vec<T>, is text. */
const KNOWN_TAGS =
  'a|abbr|address|article|aside|b|big|blockquote|br|caption|center|cite|code|col|colgroup|dd|del|details|dfn|div|dl|' +
  'dt|em|figcaption|figure|font|footer|h[1-6]|header|hr|i|img|ins|kbd|li|main|mark|nav|ol|p|picture|pre|q|s|samp|' +
  'section|small|source|span|strike|strong|sub|summary|sup|table|tbody|td|tfoot|th|thead|time|tr|tt|u|ul|var|wbr';
const NO_KNOWN_TAG = new RegExp(`<(?!/?(?:${KNOWN_TAGS})(?:[\\s/](?:"[^"]*"|'[^']*'|[^"'<>])*)?>)`, 'gi');
/** Browsers do not show the text in these elements. */
const UNSEEN_TAGS = 'script style template iframe svg video audio object'.split(' ');
/** Source code that was pasted or imported as a block of its own. Read as HTML, it would disappear. */
const SOURCE = /^\s*<(?:script|style|template)\b/i;
const TAG = /^<(\/?)([a-z][a-z\d]*)/i;
const VOID_TAG = /^<(?:br|hr|img|source|wbr)\b/i;

/** Represents an empty line inside a list or a quote, which a blank line would end. */
export const EMPTY_LINE = '&nbsp;';
/**
 * Tabs or several spaces, which align words in columns, as in a list of prices. The editor would only keep one space.
 */
const COLUMNS = /\t| {2}/;
const EMPTY_TASK = /^\[([ xX])\]\s*$/;

/** Converts Markdown to the HTML that the schema of a body can read. */
export const bodyHtmlRule: MarkedExtension = {
  hooks: { processAllTokens: withEmptyLines },

  tokenizer: {
    // "2026. 好年" is a sentence about a year and not a list.
    list: (source) => (/^ {0,3}\d{4}/.test(source) ? undefined : false),
  },

  walkTokens(token) {
    if ('tokens' in token && token.tokens) showLoneTags(token.tokens);
  },

  renderer: {
    html({ text, block }) {
      if (block && SOURCE.test(text)) return this.code({ type: 'code', raw: text, text, lang: 'html' });
      const html = knownHtml(text);
      // A block without known tags, such as a comment, is shown as text.
      return block && html.trim() && !html.includes('<') ? `<p>${html}</p>` : html;
    },

    text(token) {
      if ('tokens' in token && token.tokens && token.text === EMPTY_LINE) return '';
      // After an HTML tag <code>, the parser marks text as escaped although it may contain a "<".
      if ('escaped' in token && token.escaped) return knownHtml(token.text);
      return COLUMNS.test(token.text) && !('tokens' in token && token.tokens) && withColumns(token.text);
    },
    paragraph: ({ text }) => (text === EMPTY_LINE ? '<p></p>' : false),

    // Markdown has no table without a header, so an empty header means that there is none.
    table({ header, rows }) {
      const row = (cells: Tokens.TableCell[]) =>
        `<tr>${cells.map((cell) => this.tablecell(cell)).join('')}</tr>`;
      return `<table>${[...(header.every(({ text }) => !text) ? [] : [header]), ...rows].map(row).join('')}</table>`;
    },

    code({ text, lang }) {
      const language = /^\S+/.exec(lang ?? '')?.[0];
      const className = language ? ` class="language-${withReferences(language)}"` : '';
      return `<pre><code${className}>${escapeHtml(text.replace(/\n$/, ''))}</code></pre>`;
    },

    // The parser's own functions would percent-encode every Chinese address.
    link({ href, title, text, tokens, autolink }) {
      const address = autolink ? escapeHtml(href) : withReferences(href);
      const words = autolink ? escapeHtml(text) : this.parser.parseInline(tokens);
      return `<a href="${address}"${titleOf(title)}>${words}</a>`;
    },
    image({ href, title, text, tokens }) {
      const words = tokens ? this.parser.parseInline(tokens, this.parser.textRenderer) : text;
      return `<img src="${withReferences(href)}"${words && ` alt="${withReferences(words)}"`}${titleOf(title)}>`;
    },

    checkbox: () => '',
    // In a body, tasks are in their own lists.
    list({ ordered, start, items }) {
      const numbers = items.map(({ raw }) => Number.parseInt(raw, 10));
      // If every item has the same number, they are counted.
      const hasNumbers = ordered && numbers.some((number) => number !== numbers[0]);
      const isTask = (index: number) => taskOf(items[index]!) !== null;
      const firsts = [...items.keys()].filter((index) => index === 0 || isTask(index) !== isTask(index - 1));
      const lists = firsts.map((first, at) => {
        const html = items
          .slice(first, firsts[at + 1])
          .map((item, index) =>
            this.listitem(item).replace('<li', hasNumbers ? `<li value="${numbers[first + index]}"` : '<li'),
          )
          .join('');
        if (isTask(first)) return `<ul data-type="taskList">${html}</ul>`;
        return ordered ? `<ol start="${Number(start) + first}">${html}</ol>` : `<ul>${html}</ul>`;
      });
      return lists.join('');
    },
    listitem(item) {
      const task = taskOf(item);
      const mark = task ? ` data-type="taskItem" data-checked="${task.checked}"` : '';
      return `<li${mark}>${task?.isEmpty ? '' : this.parser.parse(item.tokens)}</li>`;
    },
  },
};

/** The parser treats a task without text as plain text. */
function taskOf({ task, checked = false, text }: Tokens.ListItem) {
  const box = EMPTY_TASK.exec(text)?.[1];
  if (box) return { checked: box !== ' ', isEmpty: true };
  return task ? { checked, isEmpty: false } : null;
}

/** If there are several blank lines between two blocks, each except the first becomes an empty line. */
function withEmptyLines(tokens: Token[]): Token[] {
  const empty: Token = { type: 'html', raw: '', text: '<p></p>', block: true, pre: false };
  return tokens.flatMap((token, index) => {
    const breaks = token.raw.slice(token.raw.trimEnd().length).split('\n').length - 1;
    const isBetween = index < tokens.length - 1 && (index > 0 || token.type !== 'space');
    return [token, ...Array<Token>(isBetween ? Math.max(0, Math.floor(breaks / 2) - 1) : 0).fill(empty)];
  });
}

/**
 * If a tag has no counterpart in the same line, it is treated as text, because it would format everything after it.
 */
function showLoneTags(tokens: Token[]): void {
  const open = new Map<string, Token[]>();
  const show = (token: Token) => Object.assign(token, { type: 'text', text: token.raw, escaped: false });
  for (const token of tokens) {
    if (token.type !== 'html' || token.block || VOID_TAG.test(token.raw)) continue;
    const [, isClosing, name = ''] = TAG.exec(token.raw.toLowerCase()) ?? [];
    const partners = open.get(name) ?? [];
    open.set(name, partners);
    if (!isClosing) partners.push(token);
    else if (!partners.pop()) show(token);
  }
  for (const token of [...open.values()].flat()) show(token);
}

function knownHtml(html: string): string {
  return UNSEEN_TAGS.reduce(withoutTag, html).replace(NO_KNOWN_TAG, '&lt;');
}

function withoutTag(html: string, tag: string): string {
  const lastEnd = [...html.matchAll(new RegExp(`</${tag}\\s*>`, 'gi'))].at(-1);
  if (!lastEnd) return html;
  // After the last end tag there is nothing to find, and each further search would go through the whole rest.
  const end = lastEnd.index + lastEnd[0].length;
  const unseen = new RegExp(`<${tag}\\b[^<>]*>[^]*?</${tag}\\s*>`, 'gi');
  return html.slice(0, end).replace(unseen, '') + html.slice(end);
}

/** Escapes a text in which references such as `&amp;` represent their characters. */
function withReferences(text: string): string {
  return text.replace(/[<>"']|&(?!(?:#\d{1,7}|#x[a-f\d]{1,6}|\w+);)/gi, escapeHtml);
}

function titleOf(title: string | null | undefined): string {
  return title ? ` title="${withReferences(title)}"` : '';
}

const withColumns = (text: string) =>
  withReferences(text).replace(/[\t ]{2,}|\t/g, '<span style="white-space: pre">$&</span>');
