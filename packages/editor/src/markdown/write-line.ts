import type { Mark, Node } from '@tiptap/pm/model';
import { CJK_PUNCTUATION_RANGES } from '@velmora/core/markdown/cjk-punctuation';
import { bareAddressAt, bareAddressesIn, hrefOf } from '@velmora/core/markdown/bare-address';
import { textOf } from '../nodes/node-attributes';
import { escapeReferences, markdownAddress, markdownTitle } from './markdown-address';

/**
 * The Markdown characters for each mark, and the HTML tag for places where Markdown would treat those characters as
 * text.
 */
const SIGNS: Record<string, { sign: string; tag: string }> = {
  bold: { sign: '**', tag: 'strong' },
  italic: { sign: '*', tag: 'em' },
  strike: { sign: '~~', tag: 'del' },
  underline: { sign: '', tag: 'u' },
};

const PUNCTUATION = /[\p{P}\p{S}]/u;
const CJK_PUNCTUATION = new RegExp(`[${CJK_PUNCTUATION_RANGES}]`);
/** The start of a heading, a quote, a list, a divider, an underlined heading or a table. */
const BLOCK_START = /^(?=#{1,6}(?:\s|$)|>|[-+](?:\s|$)|[-=:|][-=:|\s]*$)/;
const NUMBER_START = /^(\d{1,9})(?=[.)](?:\s|$))/;

/** Returns the text of a paragraph or heading. `isOneLine` is for places where a line break would end the block. */
export function writeLine(block: Node, isOneLine = false): string {
  const words = writeNodes(block.children, [], { before: '', after: '', isOneLine });
  if (isOneLine) return words.trim();
  return words
    .split('\n')
    .map((line) =>
      line
        .replace(/^[ \t]+/, '')
        .replace(BLOCK_START, '\\')
        .replace(NUMBER_START, '$1\\'),
    )
    .join('\n')
    .trimEnd();
}

export function escapeText(text: string): string {
  const signs = /[\\`*[\]~]|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|<(?=[a-z/!?])/giu;
  return escapeReferences(text.replace(signs, '\\$&'));
}

interface Place {
  /** The characters before and after the nodes, if they are known. */
  before: string;
  after: string;
  isOneLine: boolean;
}

function writeNodes(nodes: readonly Node[], open: readonly Mark[], place: Place): string {
  let text = '';
  for (let index = 0; index < nodes.length;) {
    const { mark, end } = longestMark(nodes, index, open);
    if (!mark) {
      text += writeNode(nodes, index, text, open, place);
      index += 1;
      continue;
    }
    const inner = nodes.slice(index, end);
    const around = {
      ...place,
      before: text.at(-1) ?? place.before,
      after: end < nodes.length ? firstCharacter(nodes[end]!, open) : place.after,
    };
    if (mark.type.name === 'code') text += writeCode(inner.map((node) => node.textContent).join(''), place);
    else if (mark.type.name === 'link')
      text = text.replace(/!$/, '\\!') + writeLink(mark, writeNodes(inner, [...open, mark], around));
    else {
      // If the characters of two nested marks touch, they are only read correctly if both marks have the same length.
      const isUneven = open.length > 0 && (index === 0) !== (end === nodes.length);
      text += writeMark(mark, writeNodes(inner, [...open, mark], around), isUneven ? null : around);
    }
    index = end;
  }
  return text;
}

/** Of the marks that begin at a node, returns the longest one, so that the others are nested in it. */
function longestMark(nodes: readonly Node[], start: number, open: readonly Mark[]) {
  let longest: { mark: Mark | null; end: number } = { mark: null, end: start };
  for (const mark of nodes[start]!.marks) {
    if (mark.isInSet(open)) continue;
    let end = start;
    // A line break ends code, which would not show it.
    while (
      end < nodes.length &&
      mark.isInSet(nodes[end]!.marks) &&
      (nodes[end]!.isText || mark.type.name !== 'code')
    )
      end += 1;
    if (end > longest.end) longest = { mark, end };
  }
  return longest;
}

function writeNode(
  nodes: readonly Node[],
  index: number,
  written: string,
  open: readonly Mark[],
  place: Place,
): string {
  const node = nodes[index]!;
  if (node.type.name === 'hardBreak') {
    // A line that is blank, or that only has a tag, would end the paragraph.
    const line = written.slice(written.lastIndexOf('\n') + 1).replaceAll('<br>', '');
    const next = nodes[index + 1];
    return place.isOneLine || !line.trim() || !next || next.type === node.type ? '<br>' : '  \n';
  }
  if (!node.isText) return node.type.spec.toMarkdown?.(node) ?? '';
  if (open.some((mark) => mark.type.name === 'link')) return escapeText(node.text!);
  let text = '';
  let end = 0;
  for (const { address, index: start } of bareAddressesIn(node.text!)) {
    text += escapeText(node.text!.slice(end, start));
    end = start + address.length;
    const next = nodes[index + 1] && firstCharacter(nodes[index + 1]!, open);
    const behind = escapeText(node.text!.slice(end).split(/\s/, 1)[0]!) + (next ?? '');
    text = text.replace(/[!<]$/, '\\$&') + writeAddress(address, behind);
  }
  return text + escapeText(node.text!.slice(end));
}

/**
 * An address without a link text is read literally, including any backslash in it and any character directly after
 * it.
 */
function writeAddress(address: string, behind: string): string {
  const words = escapeText(address);
  if (words === address && bareAddressAt(address + behind) === address) return address;
  return `[${words}](${markdownAddress(hrefOf(address))})`;
}

function firstCharacter(node: Node, open: readonly Mark[]): string {
  if (node.marks.some((mark) => !mark.isInSet(open))) return '*';
  return node.text?.[0] ?? ' ';
}

function writeLink({ attrs }: Mark, words: string): string {
  return `[${words}](${markdownAddress(textOf(attrs.href))}${markdownTitle(textOf(attrs.title))})`;
}

function writeCode(code: string, { isOneLine }: Place): string {
  // In a table, these two characters end a cell even inside code.
  if (isOneLine && code.includes('\\|')) return `<code>${escapeText(code)}</code>`;
  const runs = new Set((code.match(/`+/g) ?? []).map((run) => run.length));
  let length = 1;
  while (runs.has(length)) length += 1;
  const fence = '`'.repeat(length);
  const pad = /^`|`$|^ .* $/.test(code) ? ' ' : '';
  return fence + pad + code + pad + fence;
}

function writeMark(mark: Mark, words: string, around: Place | null): string {
  const signs = SIGNS[mark.type.name];
  const inner = words.trim();
  if (!inner || !signs) return words;
  const [start, end] = [words.slice(0, words.indexOf(inner)), words.slice(words.trimEnd().length)];
  const { sign, tag } = signs;
  const first = /^[*~]*(.)/su.exec(inner)![1]!;
  const last = /(.)[*~]*$/su.exec(inner)![1]!;
  const isSign =
    sign &&
    around &&
    isRecognised(sign, start ? ' ' : around.before, first, first) &&
    isRecognised(sign, end ? ' ' : around.after, last, around.after);
  return start + (isSign ? sign + inner + sign : `<${tag}>${inner}</${tag}>`) + end;
}

/** Whether a mark's characters are recognised between these two characters, with `next` after them. */
function isRecognised(sign: string, outside: string, inside: string, next: string): boolean {
  if (/[*~]/.test(outside) || inside === '<') return false;
  if (outside.trim() === '') return true;
  // A star before a digit means "times", and other stars are not recognised between two digits.
  if ((sign === '*' && /\d/.test(next)) || /\d\d/.test(outside + inside)) return false;
  // Next to a punctuation mark, it is only recognised at the edge of a word.
  return !PUNCTUATION.test(inside) || (sign === '**' && CJK_PUNCTUATION.test(inside));
}
