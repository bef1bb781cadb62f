import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expect, test } from 'vitest';
import { MessageText } from './message-text';

test("a message draws the site's own pictures, and asks no other host for one", async () => {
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
  await expect.element(words.getByRole('link', { name: '別人的圖' })).toBeVisible();
  const pictures = words.element().querySelectorAll('img');
  expect(Array.from(pictures, ({ alt }) => alt)).toEqual(['網站的圖']);
  await expect.poll(() => pictures[0]!.naturalWidth).toBeGreaterThan(0);
});
