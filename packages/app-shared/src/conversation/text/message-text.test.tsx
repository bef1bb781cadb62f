/*
 * Checks in a real browser how the text of a message is drawn: which pictures are loaded, and
 * where the cells of a pasted table end up. The tests that need a picture address of the site read
 * it from the workspace page, so their content is put together inside a component that `openApp`
 * draws. Each test first waits for something visible and only then reads the elements directly,
 * because such a read does not retry.
 */
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { sampleMessage } from '@velmora/test-kit/conversation/sample-messages';
import { expect, test } from 'vitest';
import { MessageContent } from '../message/message-content';
import { MessageText } from './message-text';

test('a message shows only pictures from the site, and requests none from other hosts', async () => {
  function Words() {
    const [media] = useWorkspacePage().pageData.pictureAddresses;
    const text = `![網站的圖](${media}lin.svg) ![別人的圖](https://tracker.example/p.gif?k=secret)`;
    return (
      <main>
        <MessageText text={text} />
      </main>
    );
  }
  const { screen } = await openApp({ app: Words });
  const words = screen.getByRole('main');
  // The outside picture becomes a link with its alternative text as the name. Once that link is
  // visible, the message has been drawn and its pictures can be counted.
  await expect.element(words.getByRole('link', { name: '別人的圖' })).toBeVisible();
  const pictures = (await words.findElement()).querySelectorAll('img');
  expect(Array.from(pictures, ({ alt }) => alt)).toEqual(['網站的圖']);
  // The width is 0 until the file has been loaded and decoded, so this proves that the site's
  // picture really arrives.
  await expect.poll(() => pictures[0]!.naturalWidth).toBeGreaterThan(0);
});

test('an old message that consists of the address of a picture shows it only if it is from the site', async () => {
  const elsewhere = 'https://tracker.example/p.gif?k=secret';
  const onSite = '/sent/lin.svg';
  function Words() {
    const [media] = useWorkspacePage().pageData.pictureAddresses;
    return (
      <main>
        {[`${media}lin.svg`, onSite, elsewhere].map((content) => (
          <MessageContent key={content} message={sampleMessage('old', { type: 'image', content })} />
        ))}
      </main>
    );
  }
  const { screen } = await openApp({ app: Words });
  // Here there is no alternative text, so the link is named by the address itself.
  await expect.element(screen.getByRole('link', { name: elsewhere })).toBeVisible();
  const pictures = screen.getByRole('img').elements();
  // Two of the three contents are drawn as pictures, in their order. The path keeps its short form
  // in `src`.
  expect(pictures.map((picture) => picture.getAttribute('src'))).toEqual([
    expect.stringMatching(/^http.*lin\.svg$/),
    onSite,
  ]);
});

test('cells pasted from a spreadsheet are in their columns, even after an empty one', async () => {
  // The two tabs in a row after 合計 enclose an empty cell, so the second row also has three cells:
  // 合計, an empty one and 4,710.
  const text = '品名\t數量\t小計\n合計\t\t4,710';
  const { screen } = await openApp({
    app: (
      <main>
        <MessageText text={text} />
      </main>
    ),
  });
  await expect.element(screen.getByRole('main')).toHaveTextContent('4,710');
  const rows = [...document.querySelectorAll('main tr')].map((row) => [...row.children]);
  expect(rows.map((cells) => cells.map(({ textContent }) => textContent))).toEqual([
    ['品名', '數量', '小計'],
    ['合計', '', '4,710'],
  ]);
  // The left edges of the last cells are compared, rounded to whole pixels so that fractions do
  // not matter.
  const left = rows.map((cells) => Math.round(cells.at(-1)!.getBoundingClientRect().left));
  expect(left[1]).toBe(left[0]);
});
