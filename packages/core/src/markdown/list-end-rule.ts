import { Tokenizer, type MarkedExtension, type Tokens } from 'marked';

const LINE_OF_LIST = /^(?:[ \t]|(?:[-*+]|\d{1,9}[.)])(?:[ \t]|$))/;
const MARKER = /^ {0,3}(?:([-*+])|(\d{1,9})[.)])(?:\s|$)/;
/** Below a numbered item, a bullet only belongs to that item from the third space on. Otherwise, it begins another list. */
const BULLET_BESIDE_NUMBER = /^ {1,2}[-*+][ \t]/;
/** A line that ends a list even without an empty line before it. One that is bold as a whole is a title. */
const NEXT_BLOCK =
  /^(?:#{1,6}[ \t]|>|`{3}|~{3}|<[a-z!/]|([-*_])(?:[ \t]*\1){2,}$|\*\*[^*]+(?:\*\*[:：]?|[:：]\*\*)$)/i;
/**
 * The number before the title of a section, such as 二、討論事項 in the minutes of a meeting. Weekdays such as 二、四公休 do not
 * count.
 */
const SECTION = /^[（(]?([一二三四五六七八九十]{1,3})[、）)](?![一二三四五六七八九十])/;

/**
 * Ends a list before a sentence that was typed right below it, and before the title of the next list or section. In
 * Markdown, these lines would belong to the last item, and the next list would continue the numbers.
 */
export const listEndRule: MarkedExtension = {
  tokenizer: {
    list(source) {
      return listUpToItsEnd(this, source);
    },
  },
};

export function listUpToItsEnd(tokenizer: Tokenizer, source: string): Tokens.List | undefined {
  if (!/^ {0,3}[-*+\d]/.test(source)) return undefined;
  const hasTitle = tokenizer.lexer.tokens.at(-1)?.type === 'paragraph';
  const list = linesOfList(source, hasTitle);
  return Tokenizer.prototype.list.call(tokenizer, list) as Tokens.List | undefined;
}

/**
 * Returns the lines of the list with which `source` begins. A sentence right below the last item is not one of them,
 * unless an earlier item also has a sentence below it. The list also ends before a title below which the numbers begin
 * again, or which has the number of a section. Bullets right below a title end at the next line without a bullet, because
 * that is the title of the next ones.
 */
function linesOfList(source: string, hasTitle: boolean): string {
  const marker = MARKER.exec(source)?.[1];
  const indentation = source.search(/\S/);
  let count = 0;
  let end = 0;
  let sentenceEnd = 0;
  let haveItemsSentences = false;
  let hasItemSections = false;
  let isBehindGap = false;
  for (let start = 0; start < source.length;) {
    const lineEnd = source.indexOf('\n', start);
    const next = lineEnd < 0 ? source.length : lineEnd + 1;
    const line = source.slice(start, next).trimEnd();
    const isBlank = line === '';
    const item = line.search(/\S/) <= indentation && MARKER.exec(line);
    if (item) {
      // For a bullet, this is NaN, so the comparison below is false.
      const number = Number(item[2]);
      if (item[1] !== marker || (number <= count && sentenceEnd > end)) break;
      count = number;
      hasItemSections = false;
    }
    // If the whole list is indented, so is the text below the title that follows it.
    const isBelowTitle = indentation > 0 && sentenceEnd > end && !item && !isBehindGap;
    if (start === 0 || (LINE_OF_LIST.test(line) && !isBelowTitle)) {
      haveItemsSentences ||= sentenceEnd > end;
      end = next;
      // Otherwise, the parser would read the rest of the text for each numbered item, which takes minutes for a long one.
      if (start > 0 && !marker && BULLET_BESIDE_NUMBER.test(line)) break;
    } else if (!isBlank) {
      const section = SECTION.exec(line)?.[1];
      if (
        isBehindGap ||
        (hasTitle && marker) ||
        NEXT_BLOCK.test(line) ||
        (section && section !== '一' && !hasItemSections)
      )
        break;
      hasItemSections ||= section === '一';
      sentenceEnd = next;
    }
    isBehindGap = isBlank;
    start = next;
  }
  return source.slice(0, haveItemsSentences ? Math.max(end, sentenceEnd) : end);
}
