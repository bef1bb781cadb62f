/*
 * Turns Markdown into plain lines for speech. Parsed blocks go through `blockLine`, which descends
 * into lists and quotes, while `wordsOf` and `inlineWord` call each other to unwrap nested marks.
 * A token type without its own case yields nothing, which is how code blocks, rules and images
 * drop out.
 */
import type { MarkedToken, Token } from 'marked';
import { withEntitiesRead } from '../../markdown/character-references';
import { isLineBreakTag, markdownBlocksOf, type MarkdownOptions } from '../../markdown/parse-markdown';

/**
 * The text of a reply for reading aloud, with a line for each block. Formatting marks, code blocks and bare addresses
 * are left out.
 */
export function spokenTextOf(markdown: string, options?: MarkdownOptions): string {
  // Trimming comes before the filter, so a block that yields only spaces leaves no blank line.
  return markdownBlocksOf(markdown, options)
    .flatMap(blockLine)
    .map((line) => line.trim())
    .filter((line) => line !== '')
    .join('\n');
}

function blockLine(token: Token): string[] {
  const block = token as MarkedToken;
  switch (block.type) {
    case 'heading':
    case 'paragraph':
      return [wordsOf(block.tokens)];
    case 'text':
      return [inlineWord(block)];
    case 'list':
      return block.items.flatMap((item) => item.tokens.flatMap(blockLine));
    case 'blockquote':
      return block.tokens.flatMap(blockLine);
    case 'table':
      return [block.header, ...block.rows].map((row) => row.map((cell) => wordsOf(cell.tokens)).join('，'));
    default:
      return [];
  }
}

function wordsOf(tokens: readonly Token[]): string {
  return tokens.map(inlineWord).join('');
}

function inlineWord(token: Token): string {
  const part = token as MarkedToken | { type: 'mention'; name: string };
  switch (part.type) {
    case 'text':
      // Only a text without nested tokens has its entities read here; otherwise the nested tokens
      // supply the words.
      return part.tokens?.length ? wordsOf(part.tokens) : withEntitiesRead(part.text);
    case 'escape':
    case 'codespan':
      return withEntitiesRead(part.text);
    case 'strong':
    case 'em':
    case 'del':
      return wordsOf(part.tokens);
    case 'link':
      return part.text.trim() === part.href.trim() ? '' : wordsOf(part.tokens);
    case 'mention':
      return part.name;
    case 'br':
      return ' ';
    case 'html':
      return isLineBreakTag(part.text) ? ' ' : '';
    default:
      return '';
  }
}
