/*
 * Converts between the editor's node tree and Markdown text, both ways. Writing walks the tree
 * recursively: block functions lay out lines and call the inline ones, which escape the words and
 * wrap them in marks. Reading runs the lexer of marked and maps its tokens back to nodes, first
 * blocks, then the words inside them. Both directions share the br tag as the sign for an empty
 * line or a break, so a change to one side needs its counterpart on the other. No state outlives a
 * call.
 */
import type { BodyDoc, BodyMark, BodyNode } from '@velmora/core/document/body-doc';
import { documentPathOf } from '@velmora/core/document/page-address';
import { createMarkdownBudget } from '@velmora/core/markdown/markdown-budget';
import { Marked, type Token, type Tokens } from 'marked';
import { doc, paragraph } from './blocks';

/** Writes a body as Markdown. Pictures become their address; bookmarks, files and tables of contents are left out. */
export const markdownOf = (body: BodyDoc | null): string =>
  // The editor keeps an empty line below a last list or picture, which nobody typed.
  blocksText(body?.content ?? []).replace(/(?:\n\n<br>)+$/, '');

/** Reads Markdown as a body. Text that is too costly to parse stays as it was typed. */
export function bodyOfMarkdown(markdown: string): BodyDoc {
  // The budget and the parser are made anew for each call, and the budget's rule is part of the
  // parser. The budget must receive the text before the lexer runs.
  const budget = createMarkdownBudget();
  const marked = new Marked({ gfm: true, breaks: true }, budget.rule);
  try {
    budget.begin(markdown);
    return doc(...blocksIn(marked.lexer(markdown)));
  } catch {
    // Whatever is thrown above, in parsing or in conversion, ends here, so nothing half converted
    // is returned. Each typed line becomes a paragraph of its own.
    return doc(...markdown.split('\n').map((line) => paragraph(line)));
  }
}

/** Stands for an empty line, which Markdown has no other way to keep. */
const EMPTY_LINE = '<br>';

/**
 * This and SIGNS need the same keys, because `marked` checks only the sign before it uses either.
 */
const TAGS: Record<string, string> = { bold: 'strong', italic: 'em', strike: 'del' };
const SIGNS: Record<string, string> = { bold: '**', italic: '*', strike: '~~' };
/**
 * Keys are both token types of the lexer and names of HTML tags; b and i occur only as tags.
 */
const MARKS: Record<string, string> = { strong: 'bold', b: 'bold', em: 'italic', i: 'italic', del: 'strike' };

/**
 * Blocks that give null vanish without leaving a gap, while an empty paragraph counts as text. If
 * nothing but empty lines remains, the result is an empty string.
 */
const blocksText = (blocks: readonly BodyNode[]): string =>
  blocks
    .map(blockText)
    .filter((text) => text !== null)
    .join('\n\n')
    .replace(/^(?:<br>\s*)+$/, '');

function blockText(block: BodyNode): string | null {
  const { type, attrs = {}, content = [] } = block;
  switch (type) {
    case 'paragraph':
      return lineText(content) || EMPTY_LINE;
    case 'heading':
      return `${'#'.repeat(Number(attrs.level) || 1)} ${inlineText(content, ' ')}`;
    case 'blockquote':
      // The pattern also matches at blank lines, so the gap between two paragraphs gets its sign
      // too and the quote stays in one piece.
      return blocksText(content).replaceAll(/^/gm, '> ');
    case 'codeBlock': {
      const code = content.map(({ text = '' }) => text).join('');
      // The fence must be longer than any run of backticks in the code, or the code would close
      // it: a run of three gets a fence of four.
      const fence = '`'.repeat(Math.max(3, 1 + longestRun(code)));
      return `${fence}${typeof attrs.language === 'string' ? attrs.language : ''}\n${code}\n${fence}`;
    }
    case 'horizontalRule':
      return '---';
    case 'bulletList':
    case 'orderedList':
    case 'taskList':
      return content.map((item, at) => itemText(block, item, at)).join('\n');
    case 'table':
      return tableText(content);
    case 'image':
      return typeof attrs.src === 'string' ? escaped(attrs.src) : null;
    case 'pageLink':
      return inlineText([block]);
    default:
      // An unknown block that has children is replaced by them; one without children is left out.
      return content.length > 0 ? blocksText(content) : null;
  }
}

function itemText({ type, attrs }: BodyNode, item: BodyNode, at: number): string {
  // With a start of 3, the item at index 2 gets "5. ".
  const number = `${Number(attrs?.start ?? 1) + at}. `;
  const mark = type === 'orderedList' ? number : '- ';
  const box = type === 'taskList' ? `[${item.attrs?.checked === true ? 'x' : ' '}] ` : '';
  const [first, ...others] = item.content ?? [];
  const words = first ? (blockText(first) ?? '') : '';
  // A nested list follows its line at once. Anything else needs an empty line before it.
  const rest = others.map((each) => (each.type.endsWith('List') ? '\n' : '\n\n') + (blockText(each) ?? ''));
  // Later lines are indented by the width of the mark, 2 for a bullet and 4 for "10. ", so that
  // they stay inside the item. Blank lines get no spaces, and the task box counts as words, not as
  // part of the mark.
  return mark + (box + words + rest.join('')).replaceAll(/\n(?=.)/g, `\n${' '.repeat(mark.length)}`);
}

function tableText(rows: readonly BodyNode[]): string {
  const lines: string[][] = rows.map(() => []);
  for (const [at, { content = [] }] of rows.entries()) {
    for (const cell of content) {
      const left = nextFree(lines[at]!);
      // A cell that spans several columns or lines is written in the first.
      for (const line of lines.slice(at, at + spanOf(cell, 'rowspan')))
        for (let column = left; column < left + spanOf(cell, 'colspan'); column++) line[column] = '';
      lines[at]![left] = cellText(cell);
    }
  }
  // The longest line sets the width, and shorter ones are filled up with empty cells.
  const columns = Math.max(0, ...lines.map(({ length }) => length));
  const [head, ...others] = lines.map(
    (cells) => `| ${Array.from({ length: columns }, (_, column) => cells[column] ?? '').join(' | ')} |`,
  );
  return [head, `|${' --- |'.repeat(columns)}`, ...others].join('\n');
}

/**
 * A table line cannot contain a line break, so blocks and hard breaks both become br tags. Pipes
 * are escaped last, which also covers those inside code.
 */
const cellText = ({ content = [] }: BodyNode): string =>
  content
    .map((block) => inlineText(block.content ?? [], EMPTY_LINE))
    .join(EMPTY_LINE)
    .replaceAll('|', String.raw`\|`);

const MOST_SPAN = 100;
/**
 * A span that is missing, zero or not a number counts as 1, and 5000 is cut to 100, which bounds
 * the loops in `tableText`.
 */
const spanOf = ({ attrs }: BodyNode, side: 'colspan' | 'rowspan'): number =>
  Math.min(Number(attrs?.[side]) || 1, MOST_SPAN);

/** The first column of a line that no cell above or beside it covers. */
function nextFree(line: readonly string[]): number {
  // An empty string counts as taken; only undefined is free.
  let at = 0;
  while (line[at] !== undefined) at++;
  return at;
}

/** Escapes the beginning of a line if Markdown would otherwise read it as the mark of a list, a heading or the like. */
const lineText = (nodes: readonly BodyNode[]): string =>
  inlineText(nodes)
    .replaceAll(/^(?=#|>|[-+](?:\s|$)|[-=|:]+\s*$)/gm, '\\')
    .replaceAll(/^(\d{1,9})(?=[.)](?:\s|$))/gm, '$1\\');

/**
 * A plain newline is enough for a hard break, since the reader parses with `breaks` on. Headings
 * and table cells pass another break because they must stay on one line.
 */
function inlineText(nodes: readonly BodyNode[], lineBreak = '\n'): string {
  return nodes
    .map(({ type, text = '', marks = [], attrs }) => {
      if (type === 'hardBreak') return lineBreak;
      if (type === 'pageLink') return `[文件](${documentPathOf({ id: String(attrs?.pageId) })})`;
      if (type !== 'text') return '';
      // Backslashes are literal inside code, so code is fenced and not escaped. The fence goes on
      // before the other marks, and `marked` returns the text unchanged for the code mark itself.
      const isCode = marks.some((mark) => mark.type === 'code');
      return marks.reduce(marked, isCode ? codeText(text) : escaped(text));
    })
    .join('');
}

function marked(text: string, { type, attrs }: BodyMark): string {
  // Blanks, angle brackets and backslashes could end or alter an address in angle brackets, so
  // they are percent-encoded: "a b" becomes "a%20b".
  if (type === 'link')
    return `[${text}](<${String(attrs?.href).replaceAll(/[<>\s\\]/g, encodeURIComponent)}>)`;
  const [sign, tag] = [SIGNS[type], TAGS[type]];
  if (!sign) return text;
  // Markdown reads these signs only next to a letter or digit. Beside a blank or a full stop they would show as text.
  const isPlain = /^[\p{L}\p{N}](?:.*[\p{L}\p{N}])?$/su.test(text);
  // A second mark usually falls back to tags, because the text then begins with a sign: bold and
  // then italic on "a" puts em tags around the asterisks.
  return isPlain ? sign + text + sign : `<${tag}>${text}</${tag}>`;
}

function codeText(text: string): string {
  const fence = '`'.repeat(1 + longestRun(text));
  // The blank keeps a backtick at the edge from merging with the fence. Markdown drops one blank
  // on each side again.
  const pad = text.startsWith('`') || text.endsWith('`') ? ' ' : '';
  return fence + pad + text + pad + fence;
}

const longestRun = (text: string) => Math.max(0, ...(text.match(/`+/g) ?? []).map(({ length }) => length));

/**
 * Backslashes are escaped in the first pass, so those that the second pass adds are not doubled.
 */
const escaped = (text: string): string =>
  text
    .replaceAll(/[\\`*_~[\]<]|&(?=#?\w+;)/g, String.raw`\$&`)
    // Markdown would turn a bare address into a link.
    .replaceAll(/:(?=\/\/)|(?<=\bwww)\.|@/gi, String.raw`\$&`);

const blocksIn = (tokens: readonly Token[]): BodyNode[] =>
  tokens.flatMap((token) => blockIn(token as Tokens.Generic));

function blockIn(token: Tokens.Generic): BodyNode[] {
  switch (token.type) {
    case 'space':
    case 'def':
      return [];
    case 'heading':
      // Deeper headings are raised to level 3.
      return [
        withContent({ type: 'heading', attrs: { level: Math.min(Number(token.depth), 3) } }, inlineIn(token)),
      ];
    case 'code': {
      const text = String(token.text);
      const language = (token.lang as string | undefined) || null;
      // Empty code gets no `content`, so no empty text node arises.
      return [{ type: 'codeBlock', attrs: { language }, ...(text && { content: [{ type: 'text', text }] }) }];
    }
    case 'hr':
      return [{ type: 'horizontalRule' }];
    case 'blockquote':
      return [{ type: 'blockquote', content: filledBlocks(token.tokens ?? []) }];
    case 'list':
      return [listIn(token as Tokens.List)];
    case 'table':
      return [tableIn(token as Tokens.Table)];
    case 'html':
      // HTML blocks stay visible as typed, a paragraph for each line that is not blank. A lone br
      // tag is the empty paragraph that `blockText` wrote.
      return String(token.text)
        .trim()
        .split(/\n+/)
        .map((line) => (line.trim() === EMPTY_LINE ? paragraph() : paragraph(line)));
    default:
      return [withContent({ type: 'paragraph' }, inlineIn(token))];
  }
}

/**
 * Guarantees at least one block, which `listIn` relies on when it looks at the first.
 */
const filledBlocks = (tokens: readonly Token[]): BodyNode[] => {
  const blocks = blocksIn(tokens);
  return blocks.length > 0 ? blocks : [paragraph()];
};

function listIn({ ordered, start, items }: Tokens.List): BodyNode {
  // A single item without a box makes the whole list a bullet list.
  const isTasks = !ordered && items.length > 0 && items.every(({ task }) => task);
  const type = isTasks ? 'taskList' : ordered ? 'orderedList' : 'bulletList';
  return {
    type,
    ...(ordered && { attrs: { start: Number(start) || 1, type: null } }),
    content: items.map((item) => {
      // The box is dropped from the words because `checked` carries its state.
      const blocks = filledBlocks(item.tokens.filter((token) => token.type !== 'checkbox'));
      // The editor requires each item to begin with a paragraph.
      const content = blocks[0]!.type === 'paragraph' ? blocks : [paragraph(), ...blocks];
      return isTasks
        ? { type: 'taskItem', attrs: { checked: item.checked === true }, content }
        : { type: 'listItem', content };
    }),
  };
}

/**
 * The header comes first, so index 0 marks its cells. Markdown has no spans, so a merged cell
 * comes back as separate cells, the extra ones empty.
 */
const tableIn = ({ header, rows }: Tokens.Table): BodyNode => ({
  type: 'table',
  content: [header, ...rows].map((cells, at) => ({
    type: 'tableRow',
    content: cells.map((cell) => ({
      type: at === 0 ? 'tableHeader' : 'tableCell',
      attrs: { colspan: 1, rowspan: 1 },
      content: [withContent({ type: 'paragraph' }, inlineIn(cell))],
    })),
  })),
});

const withContent = (block: BodyNode, content: BodyNode[]): BodyNode =>
  content.length > 0 ? { ...block, content } : block;

function inlineIn({ tokens = [], text }: { tokens?: Token[]; text?: unknown }): BodyNode[] {
  const words =
    tokens.length > 0 ? inlineNodes(tokens, []) : typeof text === 'string' ? textNode(text, []) : [];
  // Neighbours with the same marks are one text, as the editor has them.
  return words.reduce<BodyNode[]>((joined, node) => {
    // The lexer splits words at escapes: an escaped asterisk between "a" and "b" arrives as three
    // tokens and leaves here as one text.
    const last = joined.at(-1);
    const isSame = last?.type === 'text' && node.type === 'text' && sameMarks(last, node);
    return isSame ? [...joined.slice(0, -1), { ...last, text: last.text! + node.text! }] : [...joined, node];
  }, []);
}

/**
 * The order of the marks counts too. Two texts without marks are equal.
 */
const sameMarks = (one: BodyNode, other: BodyNode) =>
  JSON.stringify(one.marks) === JSON.stringify(other.marks);

const textNode = (text: string, marks: BodyMark[]): BodyNode[] =>
  text === '' ? [] : [{ type: 'text', ...(marks.length > 0 && { marks }), text }];

function inlineNodes(tokens: readonly Token[], outer: BodyMark[]): BodyNode[] {
  // HTML tags arrive as siblings of the words they enclose, so the open marks must carry over from
  // token to token, in order. A tag that is never closed ends with this list of tokens.
  let open = outer;
  return tokens.flatMap((each): BodyNode[] => {
    const token = each as Tokens.Generic;
    const text = String(token.text ?? token.raw);
    const mark = MARKS[token.type];
    if (mark) return inlineNodes(token.tokens ?? [], [...open, { type: mark }]);
    switch (token.type) {
      case 'br':
        return [{ type: 'hardBreak' }];
      case 'codespan':
        return textNode(text, [...open, { type: 'code' }]);
      case 'link': {
        const attrs = { href: String(token.href), target: '_blank', rel: 'noopener noreferrer' };
        return inlineNodes(token.tokens ?? [], [...open, { type: 'link', attrs }]);
      }
      case 'image':
        return textNode(String(token.href), open);
      case 'html': {
        if (text === EMPTY_LINE) return [{ type: 'hardBreak' }];
        // Only bare tags match. Those with attributes, and tags that stand for no mark, stay as
        // visible text.
        const [, slash, tag = ''] = /^<(\/?)(\w+)>$/.exec(text) ?? [];
        const tagged = MARKS[tag.toLowerCase()];
        if (!tagged) return textNode(text, open);
        // A closing tag removes every open mark of its type, so the words after it are plain
        // again.
        open = slash ? open.filter(({ type }) => type !== tagged) : [...open, { type: tagged }];
        return [];
      }
      default:
        return token.tokens ? inlineNodes(token.tokens, open) : textNode(text, open);
    }
  });
}
