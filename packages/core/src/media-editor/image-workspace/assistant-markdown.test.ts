/*
 * Checks the Markdown tokens as one string, with each mark written as its name in angle brackets.
 */
import { expect, test } from 'vitest';
import { assistantMarkdownTokens } from './assistant-markdown';

const written = (answer: string) =>
  assistantMarkdownTokens(answer)
    .map((token) => (token.kind === 'text' ? token.text : `<${token.kind}>`))
    .join('');

// Code does not protect its content, so the bold marks inside it still count.
test.each([
  ['**粗**體', '<bold>粗<bold-end>體'],
  ['a\nb', 'a<line-break>b'],
  ['`**x**`', '<code><bold>x<bold-end><code-end>'],
  ['__粗__ *斜* _斜_', '<bold>粗<bold-end> <italic>斜<italic-end> <italic>斜<italic-end>'],
  ['只有 ** 兩個', '只有 ** 兩個'],
  ['*跨\n行*', '*跨<line-break>行*'],
  ['\uE000假的\uE001<b>', '假的<b>'],
])('converts %j', (answer, drawn) => expect(written(answer)).toBe(drawn));
