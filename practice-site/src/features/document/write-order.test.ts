/*
 * Gives the agent one order of two sentences for four seeded pages with different rights.
 * Comparing the lines before and after shows that both sentences land at the end in order, or that
 * a refusal leaves the page untouched.
 */
import { expect, test } from 'vitest';
import { openAgent } from '../ai-agent/testing/open-agent';
import { SEEDED_PAGES } from './seed/seeded-pages';

test.each([
  ['植栽養護筆記', 'plants', ['先澆水。', '再施肥！'], '寫進'],
  ['請款須知', 'readOnly', [], '不能編輯'],
  ['退換貨規則', 'returns', [], '已鎖定'],
  ['報價底稿', 'forbidden', [], '找不到'],
] as const)(
  'told to write into %s, the agent writes or says why it cannot',
  async (title, name, written, says) => {
    const { site, begin } = await openAgent({ seeds: ['document'] });
    const lines = () => site.services.pages.lines(SEEDED_PAGES[name]);
    const before = lines();

    const { text } = await (await begin(`寫進「${title}」：先澆水。再施肥！`)).events();
    expect(text).toContain(says);
    expect(lines()).toEqual([...before, ...written]);
  },
);
