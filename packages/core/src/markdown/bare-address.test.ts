/*
 * Checks where web addresses begin and end in text that often has no spaces around them. Each text
 * goes through `bareAddressesIn`, and the addresses found are joined by spaces, so their order
 * counts but their positions are not compared.
 */
import { expect, it } from 'vitest';
import { bareAddressesIn } from './bare-address';

it.each([
  ['請看https://example.com這個網站', 'https://example.com'],
  ['www.example.com.tw的網站', 'www.example.com.tw'],
  ['官網www.pchome.com.tw可以查', 'www.pchome.com.tw'],
  ['（官網：https://example.com/門市）', 'https://example.com/門市'],
  [
    '表單https://forms.example/d/e/1FAI-pQ_x/viewform?usp=sf_link請填寫！',
    'https://forms.example/d/e/1FAI-pQ_x/viewform?usp=sf_link',
  ],
  ['見(https://example.com/a_(b))和', 'https://example.com/a_(b)'],
  ['看https://maps.app.goo.gl/AbC123這裡', 'https://maps.app.goo.gl/AbC123'],
  ['https://maps.app.goo.gl https://www.news.co.nz/a', 'https://maps.app.goo.gl https://www.news.co.nz/a'],
  ['菜單https://example.com/menu(點這裡)', 'https://example.com/menu'],
  ['[https://example.com/a]', 'https://example.com/a'],
  ['「https://example.com/a?b=1&c=[2]」', 'https://example.com/a?b=1&c=[2]'],
  ['"https://example.com/a", then', 'https://example.com/a'],
  ['看https://example.com/報價/第3版.pdf，再說', 'https://example.com/報價/第3版.pdf'],
  [
    '找https://example.com/?q=臺灣&b=2 還有https://example.com/abc這個',
    'https://example.com/?q=臺灣&b=2 https://example.com/abc',
  ],
  ['請看https://example.com這個網站', 'https://example.com'],
  ['看https://例子.台灣/路?a=1，再說', 'https://例子.台灣/路?a=1'],
  ['見www.例子.台灣的頁面', 'www.例子.台灣'],
  ['請看https://a.example/b或www.b.example寄lin@c.example', 'https://a.example/b www.b.example'],
  ['到 https://www.王品牛排.com.tw訂位', 'https://www.王品牛排.com.tw'],
  [
    '會議 https://meet.example.com/abc-defg-hij?authuser=0。',
    'https://meet.example.com/abc-defg-hij?authuser=0',
  ],
  ['開 http://localhost:3000/a看看', 'http://localhost:3000/a'],
  ['https://пример.рф/путь хорошо', 'https://пример.рф/путь'],
  ['https://example.com，https://b.example/x/。', 'https://example.com https://b.example/x/'],
  ...['以 https://開頭 的網址', 'www.台北', 'awww.example.com', 'https://bank.example@evil.example'].map(
    (text) => [text, ''],
  ),
])('finds the addresses of %j', (text, found) =>
  expect(
    bareAddressesIn(text)
      .map(({ address }) => address)
      .join(' '),
  ).toBe(found),
);
