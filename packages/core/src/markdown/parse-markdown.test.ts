import { describe, expect, it } from 'vitest';
import { joinTableCellLineBreaks } from './join-table-cell-line-breaks';
import { parseMarkdown } from './parse-markdown';
import { safeLinkAddress } from './safe-link-address';

const inlineOf = (text: string, mentions?: string[]) =>
  parseMarkdown(text, { mentions })
    .trim()
    .replace(/^<p>|<\/p>$/g, '');

describe('parseMarkdown', () => {
  it.each([
    ['報價**（含稅）**是 100 元', '報價<strong>（含稅）</strong>是 100 元'],
    ['這是**「重點」**喔', '這是<strong>「重點」</strong>喔'],
    ['**台積電 (TSMC)**：股價很高', '<strong>台積電 (TSMC)</strong>：股價很高'],
    ['2**(3)**2', '2**(3)**2'],
    ['*3* 個，原價 ~~1200~~ 元', '<em>3</em> 個，原價 <del>1200</del> 元'],
    ['*尺寸 120*60 公分*', '<em>尺寸 120*60 公分</em>'],
    ['報價*（含稅）*是', '報價*（含稅）*是'],
    ['一\n二', '一<br>二'],
    ['a<br>b <b>c</b>', 'a&lt;br&gt;b &lt;b&gt;c&lt;/b&gt;'],
    ['<div>\n一\n</div>', '&lt;div&gt;<br>一<br>&lt;/div&gt;'],
  ])('draws %j', (text, html) => expect(inlineOf(text)).toBe(html));

  it.each([
    '大約10~20人，預算3~5萬',
    '好~謝謝~',
    '120*60*75公分',
    '120cm*60cm*75cm、3*4=12',
    '卡號 4311-****-****-1234，電話 0912***678 和 0933***123',
    '姓名(____)電話(____)',
    '^_^ 謝謝 =_=…=_= ^_^',
  ])('shows %j as typed', (text) => expect(inlineOf(text)).toBe(text));

  it('ends a bare address at a full-width mark and keeps its query', () => {
    expect(inlineOf('見 https://a.example/?a=1&b=2，然後回覆')).toMatch(
      /^見 <a href="https:\/\/a\.example\/\?a=1&amp;b=2" target="_blank"[^>]*>[^<]*<\/a>，然後回覆$/,
    );
  });

  it('draws only the listed names as mentions, the longest first', () => {
    expect(inlineOf('@王小明你好 @Anna @李四 `@王小` @<b>', ['王小', '王小明', 'Ann', '<b>', ''])).toBe(
      '<span class="mention">@王小明</span>你好 @Anna @李四 <code>@王小</code> <span class="mention">@&lt;b&gt;</span>',
    );
  });

  it('breaks a wrapped line inside its table cell', () => {
    expect(parseMarkdown('| A | B |\n|---|---|\n| A1 | **1. B1\n2. B2** |')).toContain(
      '<td><strong>1. B1<br>2. B2</strong></td>',
    );
  });

  it('shows a text that is nested too deep as typed', () => {
    expect(parseMarkdown(`${'>'.repeat(20_000)} <b>`)).toContain('&lt;b&gt;');
  });
});

it.each([
  [' HTTPS://a.example ', 'HTTPS://a.example'],
  ['MailTo:a@b.example', 'MailTo:a@b.example'],
  ['/a/b:c', '/a/b:c'],
  ['?at=1:2', '?at=1:2'],
  ['#a:b', '#a:b'],
  ['data:text/html,x', '#'],
  ['java\tscript:alert(1)', '#'],
  ['javascript&#58;alert(1)', '#'],
  ['javascript&colon;alert(1)', '#'],
])('safeLinkAddress(%j) is %j', (href, address) => expect(safeLinkAddress(href)).toBe(address));

describe('joinTableCellLineBreaks', () => {
  const PIPED = '| A | B |\n| --- | :-: |\n';
  const BARE = 'A | B\n--- | ---\n';

  it.each([
    [`${PIPED}| a | 1. x  \n2. y\n- z |\n下一段`, `${PIPED}| a | 1. x<br>2. y<br>- z |\n下一段`],
    [`${BARE}a | x\ny\nb | z`, `${BARE}a | x<br>y\nb | z`],
    [`${BARE}a | x\ny \\| z`, `${BARE}a | x<br>y \\| z`],
    [`~~~\nx\n~~~~\n${PIPED}| a | x\ny |`, `~~~\nx\n~~~~\n${PIPED}| a | x<br>y |`],
  ])('folds %j', (text, joined) => expect(joinTableCellLineBreaks(text)).toBe(joined));

  it.each([
    `${PIPED}沒有列\n| a | x\ny |`,
    `${PIPED}| a | x\n\ny |`,
    `${BARE}a | x\n2. y`,
    `\`\`\`\`\n\`\`\`\n~~~~\n${PIPED}| a | x\ny |`,
  ])('leaves %j alone', (text) => expect(joinTableCellLineBreaks(text)).toBe(text));
});
