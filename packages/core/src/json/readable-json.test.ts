/*
 * Checks the two ways of showing JSON to people: `readableJson` writes all of it with indents,
 * while `drawnJson` and `drawnJsonText` stop at a length that can be drawn.
 */
import { describe, expect, it } from 'vitest';
import { drawnJson, drawnJsonText, readableJson } from './readable-json';

describe('JSON that people read', () => {
  // The second text has real line breaks inside quotes, which JSON forbids, so it is shown
  // unchanged.
  it.each([
    [
      '{"id":12345678901234567890,"a":["\\u5b57 {,}",{}]}',
      '{\n  "id": 12345678901234567890,\n  "a": [\n    "字 {,}",\n    {}\n  ]\n}',
    ],
    ['{"cut": "here\n…\n"}', '{"cut": "here\n…\n"}'],
    ['{"command":"ls \u202E; rm 😀"}', '{\n  "command": "ls \\u202e; rm 😀"\n}'],
    ['共 3 筆', '共 3 筆'],
  ])('shows the text %j', (text, shown) => expect(drawnJsonText(text)).toBe(shown));

  it('stays small, however deep or long the data is', () => {
    // The 30,000 brackets are indented only down to 20 levels. Indents at all levels would add
    // about 450 million spaces.
    const deep = `${'['.repeat(15_000)}${']'.repeat(15_000)}`;
    expect(drawnJsonText(deep).length).toBeLessThan(40_000);
    const data: unknown = JSON.parse(deep);
    expect(drawnJson(data)).toBe(drawnJsonText(deep));
    expect(readableJson(data).replaceAll(/\s/g, '')).toBe(deep);

    const long = { command: '甲'.repeat(3_000_000) };
    expect(drawnJson(long)).toMatch(/甲…\n（太長，這裡只顯示前面一部分）$/);
    expect(drawnJson(long).length).toBeLessThan(101_000);
  });

  it('writes all of the data, so that it can be read again', () => {
    // The zero-width space is written as an escape, which `JSON.parse` turns back into the
    // character.
    const items = [{ json: { 名稱: '甲\u200B乙\n"丙"\\', 空: {}, n: [1.5, null, true] } }];
    expect(JSON.parse(readableJson(items))).toEqual(items);
  });
});
