export type AssistantMark =
  | 'bold'
  | 'bold-end'
  | 'italic'
  | 'italic-end'
  | 'code'
  | 'code-end'
  | 'line-break';

export type AssistantToken = { kind: 'text'; text: string } | { kind: AssistantMark };

/**
 * While the text is parsed, each mark is replaced by a character from the private use area. These characters are
 * removed from the answer first.
 */
const SIGNS = new Map<string, AssistantMark>([
  ['\uE000', 'bold'],
  ['\uE001', 'bold-end'],
  ['\uE002', 'italic'],
  ['\uE003', 'italic-end'],
  ['\uE004', 'code'],
  ['\uE005', 'code-end'],
  ['\uE006', 'line-break'],
]);

/** Parses the simple Markdown of the assistant's answers. Formatting never continues on the next line. */
export function assistantMarkdownTokens(answer: string): AssistantToken[] {
  const signed = answer
    .replace(/[\uE000-\uE006]/g, '')
    .replace(/\*\*(.+?)\*\*/g, '\uE000$1\uE001')
    .replace(/__(.+?)__/g, '\uE000$1\uE001')
    .replace(/\*(.+?)\*/g, '\uE002$1\uE003')
    .replace(/_(.+?)_/g, '\uE002$1\uE003')
    .replace(/`(.+?)`/g, '\uE004$1\uE005')
    .replaceAll('\n', '\uE006');
  return signed
    .split(/([\uE000-\uE006])/)
    .filter((piece) => piece !== '')
    .map((piece) => {
      const mark = SIGNS.get(piece);
      return mark ? { kind: mark } : { kind: 'text', text: piece };
    });
}
