/*
 * Hovers, renders a list again with other names, and reads the order of the rows from the text of
 * their buttons. The heading is where the pointer waits outside the rows. The pointer has to be
 * moved before the list is rendered again, because its place at that moment decides whether the
 * rows may move.
 */
import { untilHandRests } from '@velmora/test-kit/mouse';
import { passTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SteadyRows } from './steady-rows';

/**
 * Each character of `names` becomes a row, and serves as both its id and its label.
 */
const Box = ({ names, className }: { names: string; className?: string }) => (
  <div className="grid">
    <h1>名單</h1>
    <SteadyRows className={className} rows={names.split('').map((id) => ({ id }))}>
      {({ id }) => (
        <button key={id} data-row-id={id}>
          {id}
        </button>
      )}
    </SteadyRows>
  </div>
);

const Table = ({ names }: { names: string }) => (
  <table>
    <caption>
      <h1>名單</h1>
    </caption>
    <SteadyRows as="tbody" rows={names.split('').map((id) => ({ id }))}>
      {({ id }) => (
        <tr key={id} data-row-id={id}>
          <td>
            <button>{id}</button>
          </td>
        </tr>
      )}
    </SteadyRows>
  </table>
);

test.each([
  ['a list', Box],
  ['the cards of a grid', (props: { names: string }) => <Box {...props} className="contents" />],
  ['a table', Table],
])('%s: the row under the pointer stays where it is until the pointer leaves', async (_, List) => {
  // 甲 is missing at first, so that it can later arrive ahead of the row under the pointer.
  const screen = await render(<List names="乙丙" />);
  const shown = () =>
    screen
      .getByRole('button')
      .elements()
      .map((button) => button.textContent)
      .join('');
  // The browser reports no pointer movement for the first hover on a page.
  await userEvent.hover(page.getByRole('heading'));
  await userEvent.hover(screen.getByRole('button', { name: '乙' }));
  await screen.rerender(<List names="甲乙丙" />);
  // The new row waits at the end, although it comes first in `names`, so 乙 is not pushed down.
  expect(shown()).toBe('乙丙甲');

  // Once the pointer has rested on its row for a while, the other rows are sorted around it.
  await untilHandRests();
  await passTime(1000);
  // 乙 still keeps the first place, while the other two now stand in their own order, 甲 before 丙.
  await expect.poll(shown).toBe('乙甲丙');

  await userEvent.hover(page.getByRole('heading'));
  await passTime(1000);
  await screen.rerender(<List names="甲乙丙丁" />);
  await passTime(1000);
  await expect.poll(shown).toBe('甲乙丙丁');
});

test('no row moves while the pointer is on its way from elsewhere in the window', async () => {
  const screen = await render(<Box names="乙丙" />);
  const rows = screen.getByRole('button');
  await userEvent.hover(page.getByRole('heading'));
  // The pointer may have left the rows just now, which would keep them in place, too.
  await passTime(1000);
  // The second hover goes to another spot on the same heading, so the pointer moves without
  // touching a row just before the list changes.
  await userEvent.hover(page.getByRole('heading'), { position: { x: 2, y: 2 } });
  await screen.rerender(<Box names="甲乙丙" />);
  expect(rows.elements().map((button) => button.textContent)).toEqual(['乙', '丙', '甲']);
  await passTime(1000);
  await expect.poll(() => rows.elements().map((button) => button.textContent)).toEqual(['甲', '乙', '丙']);
});
