/*
 * Measures some rows that are taller than assumed, leaves them, and checks that a later jump to a
 * place above them ends exactly where the scroll bar was put.
 */
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { RowsNearView } from './rows-near-view';

test('the scroll bar stays where the person drags it, although some rows are known to be much taller', async () => {
  const rows = Array.from({ length: 5000 }, (_, at) => ({ id: `${at}` }));
  const wordsOf = ({ id }: { id: string }) => id;
  await render(
    <div data-test="scroller" style={{ height: 600, overflow: 'auto' }}>
      <RowsNearView as="div" rows={rows} usualHeight={60} wordsOf={wordsOf}>
        {({ id }, at) => (
          <div key={id} data-row-id={id} style={{ height: at < 1000 || at >= 1050 ? 60 : 1000 }} />
        )}
      </RowsNearView>
    </div>,
  );
  const scroller = await page.getByTestId('scroller').findElement();
  const isDrawn = (id: number) => scroller.querySelector(`[data-row-id="${id}"]`) !== null;
  // The first tall row begins at 1000 × 60 px. Steps of 1000 px bring the tall rows near the view,
  // where their real heights are measured and remembered.
  for (let top = 60_000; !isDrawn(1060); top += 1000) {
    scroller.scrollTop = top;
    await nextFrames();
  }
  scroller.scrollTop = scroller.scrollHeight;
  await expect.poll(() => isDrawn(4999) && !isDrawn(1050)).toBe(true);

  // 30,000 / 60 puts row 500 at the top, so row 505 is in the middle of the scroller.
  scroller.scrollTop = 30_000;
  await expect.poll(() => isDrawn(505)).toBe(true);
  expect(scroller.scrollTop).toBe(30_000);
});
