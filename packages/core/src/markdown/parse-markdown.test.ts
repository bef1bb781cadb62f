/*
 * Feeds typed messages, and agent replies through `isReply`, to `parseMarkdown` and compares the
 * HTML with what a reader should see. Many tests first reduce the HTML to a short notation, so
 * that a case states only what matters to it, such as which words are in a link or a list item.
 * Texts that are costly to parse are checked in two directions: some must fall back to a plain
 * paragraph, and others must stay within the budget and keep their formatting. The last tests call
 * `safeLinkAddress` and `joinTableCellLineBreaks` directly.
 */
import { describe, expect, it } from 'vitest';
import { joinTableCellLineBreaks } from './join-table-cell-line-breaks';
import { parseMarkdown } from './parse-markdown';
import { safeLinkAddress } from './safe-link-address';

/**
 * Removes the outer paragraph only: the pattern has no `m` flag, so `^` and `$` mean the ends of
 * the whole result. If a text became two paragraphs, the tags between them would remain and the
 * comparison would fail.
 */
const inlineOf = (text: string, mentions?: string[]) =>
  parseMarkdown(text, { mentions })
    .trim()
    .replace(/^<p>|<\/p>$/g, '');

describe('parseMarkdown', () => {
  // The cases come in opposites. Bold may touch Chinese characters, but `2**(3)**2` between digits
  // stays as typed, and the star in `120*60` does not end the emphasis around it. An address with
  // a user name does not become a link, because its host is a.example and not bank.com.
  it.each([
    ['報價**（含稅）**是 100 元', '報價<strong>（含稅）</strong>是 100 元'],
    ['這是**「重點」**喔', '這是<strong>「重點」</strong>喔'],
    ['**台積電 (TSMC)**：股價很高', '<strong>台積電 (TSMC)</strong>：股價很高'],
    ['**台積電 (TSMC)**、**聯電 (UMC)**', '<strong>台積電 (TSMC)</strong>、<strong>聯電 (UMC)</strong>'],
    ['共**$1,200**元，多**25%**的', '共<strong>$1,200</strong>元，多<strong>25%</strong>的'],
    [
      '用**`npm`**安裝**Node (v22)**後',
      '用<strong><code>npm</code></strong>安裝<strong>Node (v22)</strong>後',
    ],
    ['2**(3)**2', '2**(3)**2'],
    ['*3* 個，原價 ~~1200~~ 元', '<em>3</em> 個，原價 <del>1200</del> 元'],
    ['*尺寸 120*60 公分*', '<em>尺寸 120*60 公分</em>'],
    ['報價*（含稅）*是', '報價*（含稅）*是'],
    ['一\n二', '一<br>二'],
    ['a<br>b <b>c</b>', 'a&lt;br&gt;b &lt;b&gt;c&lt;/b&gt;'],
    ['<div>\n一\n</div>', '&lt;div&gt;<br>一<br>&lt;/div&gt;'],
    ['<https://bank.com@a.example>', '&lt;https://bank.com@a.example&gt;'],
    [
      '[pay\u200Bpal.com](https://a.example)',
      '<a href="https://a.example" target="_blank" rel="noopener noreferrer">pay[U+200B]pal.com</a>（https://a.example）',
    ],
  ])('converts %j to HTML', (text, html) => expect(inlineOf(text)).toBe(html));

  // Typical lines from people in Taiwan. All signs must be kept, because none is meant as Markdown.
  it.each([
    [
      'ranges',
      '大約10~20人，預算3~5萬',
      '10/1~10/5、11/1~11/5',
      '好~謝謝~',
      '好喔~~謝謝~~',
      '~~~好的~~~\n下一行',
    ],
    ['stars', '"*"代表必填 "*"', '(*)為必填(*)'],
    ['a sign alone', '#', '>'],
    ['sizes', '120*60*75公分', '120cm*60cm*75cm、3*4=12', '長*寬*高', 'W120*D60*H75cm', '8.5*11吋、8.5*14吋'],
    [
      'hidden parts',
      '4311-****-****-1234',
      '0912***678 和 0933***123',
      '0912**5678、0933**1234',
      '林*華、陳*明',
      '王**、李**',
      '王**(台北)、李**(台中)',
    ],
    ['brackets', '[台北](站前店) [圖片](已過期)', '[尺寸](S/M/L) [開會](AM10:30)', 'list[0](x) + list[1]()'],
    ['blanks', '姓名(____)電話(____)', '[地址]: 台北市大安區和平東路100號', '[1]: 12\n[備註]: /無\n以上'],
    [
      'sums, dates and rows of signs',
      '1000\n+ 運費 60\n= 1060',
      '合計\n====',
      '>1000 免運',
      '> 5000 元打九折',
      '>>> 點這裡 <<<',
      '*****',
      '2026. 10. 5',
      '2026. 好年',
      '01. 開場\n02. 介紹',
    ],
    [
      'emoticons',
      '^_^ 謝謝 =_= ^_^',
      '>_< 不好意思 >_<',
      '(*^_^*) 收到 *^o^*',
      '(*´∀`*) 謝謝 (*´∀`*)',
      '(´・ω・`) (´・ω・`)',
    ],
    [
      'emoticons with arms',
      '\\(^o^)/',
      '¯\\_(ツ)_/¯',
      '_(:3 」∠ )_ 累 _(:з」∠)_',
      '*_* 好想要',
      '(*≧▽≦) (*≧▽≦)',
    ],
    [
      'files',
      '__init__.py 和 __main__.py',
      'C:\\Users\\lin\\.ssh',
      '\\\\NAS01\\.業務\\報價_v2_.xlsx',
      '*.jpg/*.png',
    ],
  ])('shows %s without changes', (_, ...lines) => {
    // `<br>` is replaced before `&lt;` and `&gt;`, so a typed "<br>" would not be taken for a line
    // break. Other tags are left in, so a sign that was read as Markdown shows up as `<em>`, for
    // example, and fails the comparison.
    const shown = lines.map((line) =>
      inlineOf(line)
        .replaceAll('<br>', '\n')
        .replaceAll('&lt;', '<')
        .replaceAll('&gt;', '>')
        .replaceAll('&quot;', '"'),
    );
    expect(shown).toEqual(lines);
  });

  // `INDENTING_TABS` matches only behind `<br>` or `<p>`. The tab that opens the first paragraph
  // therefore becomes four spaces, while the one inside the code block stays a tab. These cases
  // compare the whole HTML, because the block around the lines matters here.
  it.each([
    ['> 你說的\n> 都對\n我回的', '<blockquote>\n<p>你說的<br>都對</p>\n</blockquote>\n<p>我回的</p>\n'],
    ['\t第一段有縮排\n第二行', '<p>    第一段有縮排<br>第二行</p>\n'],
    ['if a:\n    b()\n\n  c()', '<p>if a:<br>    b()</p>\n<p>  c()</p>\n'],
    ['    npm start', '<pre><code>npm start\n</code></pre>\n'],
    ['```\nls \u202Ea\n\tb\n```', '<pre><code>ls [U+202E]a\n\tb\n</code></pre>\n'],
    ['用 `ls\u202Ea`', '<p>用 <code>ls[U+202E]a</code></p>\n'],
  ])('draws the lines of %j', (text, html) => expect(parseMarkdown(text)).toBe(html));

  // A picture without a description counts by its address, so the first badge names bank.example
  // and the link's own address is shown. With the description 通過, it names no website. A subdomain
  // such as login.bank.com belongs to bank.com, and README.md is a file name. The pattern accepts
  // only ASCII in the shown address, so a Cyrillic letter in a host must not appear there as
  // typed.
  it.each([
    ['[https://bank.example](https://evil.example/a)', true],
    ['[**www.bank.example** 登入](https://bank.example.evil.example/a)', true],
    ['[bank.com](https://evil.example/a)', true],
    ['[登入](https://evil.example/a "https://bank.example")', true],
    ['[https://bank.example/login](https://www.bank.example/a)', false],
    ['[bank.com 登入](https://login.bank.com/a "銀行")', false],
    ['[README.md](https://code.example/a)', false],
    ['[![](https://bank.example/1.svg)](https://evil.example/a)', true],
    ['[![通過](https://badge.example/1.svg)](https://code.example/a)', false],
    ['[bank\\.com](https://evil.example/a)', true],
    ['[bank&period;com](https://evil.example/a)', true],
    ['[ｂａｎｋ．com](https://evil.example/a)', true],
    ['[bank.com:443](https://evil.example/a)', true],
    ['[到「**bank**.com」登入](https://evil.example/a)', true],
    ['[登入 www-bank.com.tw 的帳戶](https://evil.example/a)', true],
    ['[ASP.NET、Node.js 和 Socket.io 的 main.cc](https://code.example/a)', false],
    ['[寫信給 ming@bank.com](https://evil.example/a)', false],
    ['[src/bank.com 的改動](https://code.example/a)', false],
    ['https://b\u0430nk.com/a', true],
    ['[bank.com](https://b\u0430nk.com/a)', true],
    ['https://例子.台灣/a', false],
    ['![bank.com](https://evil.example/a)', true],
    ['![流程圖.png](https://code.example/a)', false],
  ])('after a link, shows its address only if its words name another website: %s', (text, isShown) =>
    expect(/<\/a>（https:[ -~]*\/a）<\/p>/.test(parseMarkdown(text))).toBe(isShown),
  );

  it('keeps the numbers of a list, unless they are all the same', () => {
    // The numbers are 1 and 3. Counting by one would need 1 and 2, and equal numbers would need 1
    // and 1, so `isNumbered` is false and each item gets its own `value`.
    expect(parseMarkdown('1. 可以\n3. 不行')).toContain('<li value="3">不行</li>');
    // With 1 and 1, `isCounted(0)` holds, and the default renderer leaves the numbering to the
    // browser.
    expect(parseMarkdown('1. 一\n1. 二')).not.toContain('value');
  });

  it('shows a link definition as text if no link uses it', () => {
    const defined = '[1]: https://a.example\n[2]: https://b.example';
    // The pattern covers the whole result. The definition that is used must vanish, and the unused
    // one must remain as a paragraph in which its address is a link.
    expect(parseMarkdown(`見[說明][1]\n\n${defined}`)).toMatch(
      /^<p>見<a href="https:\/\/a\.example"[^>]*>說明<\/a><\/p>\n<p>\[2\]: <a [^>]*>https:\/\/b\.example<\/a><\/p>\n$/,
    );
  });

  it('shows pictures of the site, and any other picture as a link', () => {
    const pictureAddresses = ['https://media.example/'];
    const draw = (text: string) => parseMarkdown(text, { pictureAddresses });
    expect(draw('![圖](https://media.example/a.png)')).toContain(
      '<img src="https://media.example/a.png" alt="圖"',
    );
    // The last address begins with the allowed host name but belongs to another host. Each address
    // is drawn twice: without a description the link shows the address itself, which `\1` checks,
    // and otherwise it shows the description.
    for (const address of [
      'https://tracker.example/p.gif?k=1',
      '/media/a.png',
      'https://media.example.evil.example/',
    ])
      expect(draw(`![](${address}) ![圖](${address})`)).toMatch(
        /^<p><a href="([^"]+)"[^>]*>\1<\/a> <a [^>]*>圖<\/a><\/p>\n$/,
      );
    // The picture is foreign, so the link renderer replaces it with its description before drawing
    // the words. Drawn as usual, it would add a second `<a`.
    expect(draw('[![圖](https://b.example/a.png)](https://a.example)').match(/<a /g)).toHaveLength(1);
  });

  // In the expected text, square brackets hold the address of a real link. What cannot be opened
  // remains as words, followed by its address in full-width brackets. `hiddenAddress` leaves that
  // out for `#一`, which leads to a part of the same text, and for `src/a.ts`, which the words
  // already contain.
  it.each([
    ['看https://例子.台灣/路?a=1，再說', '看[https://例子.台灣/路?a=1]，再說'],
    ['官網www.pchome.com.tw可以查', '官網[http://www.pchome.com.tw]可以查'],
    ['請看**https://example.com/a**這個', '請看[https://example.com/a]這個'],
    [
      '[官網](example.com) [信](mailto:a@b.example) [電話](tel:02-23456789)',
      '[https://example.com] [mailto:a@b.example] [tel:02-23456789]',
    ],
    ['第一行\v第二行', '第一行第二行'],
    ['寄service@example.com給我', '寄[mailto:service@example.com]給我'],
    ['[檔案](ftp://a.example/b) ftp://a.example', '檔案（ftp://a.example/b） ftp://a.example'],
    ['[第一章](#一) [src/a.ts](src/a.ts) [說明](README.md)', '第一章 src/a.ts 說明（README.md）'],
    ['<ftp://a.example> [x](javascript:alert(1))', '&lt;ftp://a.example&gt; x（javascript:alert(1)）'],
  ])('makes a link of what can be opened in %j', (text, shown) =>
    expect(
      inlineOf(text)
        .replace(/<a href="([^"]*)".*?<\/a>/g, '[$1]')
        .replace(/<[^>]*>/g, ''),
    ).toBe(shown),
  );

  // Each line is drawn as it would be in any reader of Markdown, also where no spaces are around the signs.
  it.each([
    ['**.NET**是微軟的框架，**Java**是語言', '<b>.NET</b>是微軟的框架，<b>Java</b>是語言'],
    ['讀*The Great Gatsby*這本書', '讀<i>The Great Gatsby</i>這本書'],
    ['用**@types/node**、**C++**和**#1**', '用<b>@types/node</b>、<b>C++</b>和<b>#1</b>'],
    ['**-5%**到**+3%**，加**--force**參數', '<b>-5%</b>到<b>+3%</b>，加<b>--force</b>參數'],
    ['**注意：**請**`備份`**。', '<b>注意：</b>請<b><code>備份</code></b>。'],
    ['**_重要_**、***很重要***的', '<b><i>重要</i></b>、<i><b>很重要</b></i>的'],
    ['**粗 *斜* `a**b` 粗**字', '<b>粗 <i>斜</i> <code>a**b</code> 粗</b>字'],
    ['**「引言」**說(**註**)', '<b>「引言」</b>說(<b>註</b>)'],
    ['**一**\n**二**', '<b>一</b><br><b>二</b>'],
    ['一 **沒有結尾，5 * 3 * 2', '一 **沒有結尾，5 * 3 * 2'],
    ['a*b*c、120*60*75 和 2**10、2**20', 'a*b*c、120*60*75 和 2**10、2**20'],
    ['總價=單價*（數量+1）*稅率*0.9', '總價=單價*（數量+1）*稅率*0.9'],
    ['桂花 350*、茶花 280*。*未稅', '桂花 350*、茶花 280*。*未稅'],
    ['snake_case_name 和 __init__.py', 'snake_case_name 和 __init__.py'],
    ['**src/**有 src/**/*.ts 和 **/*.js', '<b>src/</b>有 src/**/*.ts 和 **/*.js'],
    ['$a_1*b_1 + a_2*b_2$ 與 \\(x*y*z\\)', '$a_1*b_1 + a_2*b_2$ 與 \\(x*y*z\\)'],
    ['**$100** 和 $200，共**$300**', '<b>$100</b> 和 $200，共<b>$300</b>'],
  ])('draws %j of an AI reply', (text, html) =>
    expect(
      parseMarkdown(text, { isReply: true })
        .trim()
        .replace(/^<p>|<\/p>$/g, '')
        .replace(/(<\/?)strong>/g, '$1b>')
        .replace(/(<\/?)em>/g, '$1i>'),
    ).toBe(html),
  );

  // Cells are joined by "/" and rows by a space, so "/8/9" is a row whose first cell is empty. A
  // single row, rows of different lengths, numbered lines, code and lines that all start with a
  // tab must not become a table. In a quoted cell, a doubled quotation mark stands for one.
  it.each([
    ['品名\t數量\n很長很長的名稱\t5\n以上', '品名/數量 很長很長的名稱/5', '以上'],
    ['請見\n品名\t|\t價\n茶\t\t3\n', '品名/|/價 茶//3', '請見'],
    ['\t一月\t二月\n北區\t10\t12\n\t8\t9', '/一月/二月 北區/10/12 /8/9', ''],
    ['品名\t數量\n"茶\n（""熱""）"\t5', '品名/數量 茶（&quot;熱&quot;）/5', ''],
    ['茶\t包\n"\t"\n"\t"', '茶/包 &quot;/&quot; &quot;/&quot;', ''],
    ['只有一行\t有', '', '只有一行\t有'],
    ['一\t二\n三\t四\t五', '', '一\t二三\t四\t五'],
    ['1.\t開場\n2.\t介紹', '', '開場介紹'],
    ['```\na\tb\nc\td\n```', '', 'a\tbc\td'],
    ['\t一\t二\n\t三\t四', '', '    一\t二    三\t四'],
  ])('draws the tabs of %j as the table %j', (text, table, rest) => {
    // In a pattern, `.` does not match a line feed, so these go first. Otherwise neither the table
    // nor a row that spans several lines would be found.
    const html = parseMarkdown(text).replaceAll('\n', '');
    // Without a table, `found` is empty. Then there are no rows, and the `replace` below leaves
    // the HTML as it is, so all words count as the rest.
    const [found = ''] = /<table>.*<\/table>/.exec(html) ?? [];
    const rows = found.match(/<tr>.*?<\/tr>/g) ?? [];
    const wordsOf = (part: string) => part.replace(/<[^>]*>/g, '');
    expect([
      rows
        .map((row) =>
          row
            .match(/<t[hd]>.*?<\/t[hd]>/g)!
            .map(wordsOf)
            .join('/'),
        )
        .join(' '),
      wordsOf(html.replace(found, '')),
    ]).toEqual([table, rest]);
  });

  it('ends an address at a full-width punctuation mark and keeps its query', () => {
    // The address goes into an attribute, so its & must appear as `&amp;`.
    expect(inlineOf('見 https://a.example/?a=1&b=2，然後回覆')).toMatch(
      /^見 <a href="https:\/\/a\.example\/\?a=1&amp;b=2" target="_blank"[^>]*>[^<]*<\/a>，然後回覆$/,
    );
  });

  it('marks only the given names as mentions, the longest first', () => {
    expect(inlineOf('@王小明你好 @Anna @李四 `@王小` @<b>', ['王小', '王小明', 'Ann', '<b>', ''])).toBe(
      '<span class="mention">@王小明</span>你好 @Anna @李四 <code>@王小</code> <span class="mention">@&lt;b&gt;</span>',
    );
  });

  it('keeps a line break within a table cell', () => {
    // The break lies inside the bold text, so `withLineBreaks` must also go through the tokens
    // within tokens. The numbers must not start a list in the cell.
    expect(parseMarkdown('| A | B |\n|---|---|\n| A1 | **1. B1\n2. B2** |')).toContain(
      '<td><strong>1. B1<br>2. B2</strong></td>',
    );
  });

  it('shows the sentence right below a table as text, not as a row', () => {
    // Standard table syntax would take the next line as another row. The second table has no rows
    // yet, so the sentence must also be kept apart right below the separator.
    for (const table of ['| A | B |\n|---|---|\n| a | b |', '| A | B |\n|---|---|'])
      expect(parseMarkdown(`${table}\n以上請確認\n謝謝`)).toMatch(/<\/table>\n<p>以上請確認<br>謝謝<\/p>\n$/);
  });

  it('shows the sentence right below a list as text, not as a part of its last item', () => {
    // The blank line before 丁 makes the list loose, so its items contain paragraphs. The sentence
    // must still leave the last one.
    expect(parseMarkdown('- 甲\n- 乙\n  丙\n\n- 丁\n以上請確認')).toMatch(
      /丁<\/p>\n<\/li>\n<\/ul>\n<p>以上請確認<\/p>\n$/,
    );
    expect(parseMarkdown('- 甲\n以上請確認\n\n謝謝')).toBe(
      '<ul>\n<li>甲</li>\n</ul>\n<p>以上請確認</p>\n<p>謝謝</p>\n',
    );
    // An empty first item must not take the next item as its content.
    expect(parseMarkdown('-\n- 甲')).toBe('<ul>\n<li></li>\n<li>甲</li>\n</ul>\n');
    // Here the line below the last item stays in it. Unlike in the lists above, an earlier item
    // also has a line that is not indented.
    expect(parseMarkdown('1. 甲\n說明\n2. 乙\n也說明\n\n謝謝')).toBe(
      '<ol>\n<li>甲<br>說明</li>\n<li>乙<br>也說明</li>\n</ol>\n<p>謝謝</p>\n',
    );
  });

  // Square brackets mark a list item and "/" a line break. The next number often decides: in "1.
  // 甲, 晚班, 1. 丙" the count starts anew, so 晚班 is a title between two lists. If 2 follows instead,
  // as after 一、子 and 二、丑, the lines remain in the first item.
  it.each([
    ['1. 甲\n二、討論事項\n1. 丙', '[甲]二、討論事項[丙]'],
    ['- 甲\n（二）人事\n- 丙', '[甲]（二）人事[丙]'],
    ['1. 甲\n2. 乙\n晚班\n1. 丙', '[甲][乙]晚班[丙]'],
    ['1. 甲\n晚班\n1. 丙', '[甲]晚班[丙]'],
    ['- 甲\n晚班\n1. 丙', '[甲]晚班[丙]'],
    ['- 甲\n說明\n- 乙', '[甲/說明][乙]'],
    ['  1. 甲\n  2. 乙\n第三條\n  (1) 丙', '[甲][乙]第三條/  (1) 丙'],
    ['  1. 甲\n  2. 乙\n第三條\n  1. 丙', '[甲][乙]第三條[丙]'],
    ['  1. 甲\n說明\n  2. 乙\n也說明', '[甲/說明][乙/也說明]'],
    ['1. 甲\n一、子\n二、丑\n2. 乙', '[甲/一、子/二、丑][乙]'],
    ['1. 公休\n二、四整天\n2. 乙', '[公休/二、四整天][乙]'],
  ])('keeps the title of the next list or section out of the list above it: %j', (text, shown) =>
    expect(
      parseMarkdown(text)
        .replace(/<li[^>]*>/g, '[')
        .replaceAll('</li>', ']')
        .replaceAll('<br>', '/')
        .replace(/<[^>]*>|\n/g, ''),
    ).toBe(shown),
  );

  // Each text exceeds a limit of the budget or nests too deeply. The 30,000 headings pass the
  // limit of 20,000 blocks. The line of 100,000 spaces counts as 100,000² / 100, or 100 million
  // searched characters, where 8 million are allowed. The wide table has about 620 × 620 cells,
  // although its rows are short.
  it.each([
    ['nested quotes', `${'>'.repeat(20_000)} a`],
    ['nested lists', `${'- '.repeat(20_000)}a`],
    [
      'lists, each inside the last',
      Array.from({ length: 900 }, (_, at) => `${'  '.repeat(at)}- a`).join('\n'),
    ],
    ['endless headings', '# a\n'.repeat(30_000)],
    ['nested emphasis', '*a **a '.repeat(7_000) + 'b** b*'.repeat(7_000)],
    ['emphasis without an end', 'a '.repeat(9) + ' **a*b'.repeat(20_000)],
    ['brackets without an end', `${'['.repeat(100_000)} **a**`],
    ['a long line of spaces', `a${' '.repeat(100_000)}b`],
    ['escaped code without an end', `**a** ${'\\``a'.repeat(30_000)}`],
    ['thousands of lines below an item', `- a\n${`${'字'.repeat(60)}\n`.repeat(5000)}- b`],
    ['lists that take turns', '1. a\n  - a\n'.repeat(40_000)],
    ['a wide table of short rows', `${'|a'.repeat(620)}|\n${'|-'.repeat(620)}|\n${'|a|\n'.repeat(620)}`],
  ])('shows %s without formatting, because parsing it would take too long', (_, text) => {
    // The two tags are `<p>` and `</p>` of the fallback paragraph. Its line breaks are not
    // counted, and any formatting would add more tags.
    expect(parseMarkdown(text).match(/<(?!br>)/g)).toHaveLength(2);
  });

  it.each(['- a\n* b\n', '1. a\n\n- b\n\n'])('does not search the whole text at each list of %j', (lists) => {
    // A list counts only up to the next item with another marker. If each counted up to the end of
    // the text, the first input would cost about 8,000 lists × 16,000 characters / 2, or 64
    // million, and would lose its formatting.
    expect(parseMarkdown(lists.repeat(4000)).match(/<li>/g)).toHaveLength(8000);
  });

  it('formats a message with a long code block right below a list', () => {
    // `listEndFor` stops at the backticks, so the code does not count as part of the item.
    // Otherwise about 4,000 lines × 92,000 characters / 10, or 36.8 million, would exceed the
    // limit.
    expect(parseMarkdown(`- 輸出：\n\`\`\`\n${'2026-01-01 12:00:00 ok\n'.repeat(4000)}\`\`\``)).toMatch(
      /^<ul>\n<li>輸出：<\/li>\n<\/ul>\n<pre>/,
    );
  });

  it('finds an address at the end of a long paragraph', () => {
    expect(parseMarkdown(`${'字'.repeat(1200)}www.shop.example`)).toContain(
      '字<a href="http://www.shop.example"',
    );
  });

  it.each([
    ['@www.', 30_000],
    ['*/', 300_000],
  ])('does not search the whole text at each "%s" of %i', (piece, count) => {
    // A search from each of 300,000 pieces to the end would pass 300,000 characters on average,
    // which makes 90 billion steps.
    const text = piece.repeat(count);
    expect(parseMarkdown(text, { isReply: true })).toBe(`<p>${text}</p>\n`);
  });

  it('does not search a long line anew at each of its tabs', () => {
    expect(parseMarkdown(`${'\t'.repeat(400_000)}a\n字`)).toMatch(/字<\/p>\n$/);
  });
});

// A refused address becomes "#". A colon behind a slash, question mark or # does not end a scheme,
// so those addresses pass. An encoded colon is refused here as well, although the renderers decode
// the address before they check it.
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

  // A row that opens with a pipe takes in lines until its closing one. Without outer pipes, a line
  // with no pipe of its own continues the last cell, and an escaped pipe does not count as one.
  // The longer row of tildes closes the code block, so the table below it is joined.
  it.each([
    [`${PIPED}| a | 1. x  \n2. y\n- z |\n下一段`, `${PIPED}| a | 1. x<br>2. y<br>- z |\n下一段`],
    [`${BARE}a | x\ny\nb | z`, `${BARE}a | x<br>y\nb | z`],
    [`${BARE}a | x\ny \\| z`, `${BARE}a | x<br>y \\| z`],
    [`~~~\nx\n~~~~\n${PIPED}| a | x\ny |`, `~~~\nx\n~~~~\n${PIPED}| a | x<br>y |`],
  ])('joins the lines of %j', (text, joined) => expect(joinTableCellLineBreaks(text)).toBe(joined));

  it('joins tens of thousands of lines without copying the row for each', () => {
    // The row has no closing pipe, so it stays open to the end of the text and all 50,000 lines
    // belong to its last cell.
    const wrapped = '\nb'.repeat(50_000);
    expect(joinTableCellLineBreaks(`${PIPED}| a${wrapped}`)).toBe(
      `${PIPED}| a${wrapped.replaceAll('\n', '<br>')}`,
    );
  });

  // A sentence below the separator, a blank line and a list item each end the table before
  // anything is joined. In the last text, neither the shorter row of backticks nor the tildes
  // close the code block, so its table is only code.
  it.each([
    `${PIPED}沒有列\n| a | x\ny |`,
    `${PIPED}| a | x\n\ny |`,
    `${BARE}a | x\n2. y`,
    `\`\`\`\`\n\`\`\`\n~~~~\n${PIPED}| a | x\ny |`,
  ])('does not change %j', (text) => expect(joinTableCellLineBreaks(text)).toBe(text));
});
