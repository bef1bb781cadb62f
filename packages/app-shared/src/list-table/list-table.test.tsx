/*
 * Runs the whole list in a real browser, inside an app that the test kit opens at a settings
 * address. Most tests start from 25 rows on the test site, which make two pages of 20 and 5. They
 * press what a person would press, then check the screen, the address or the focus. Some change
 * the site's answers with `disturb`, or stop a read halfway with `hold`, to reach moments that are
 * otherwise too short to observe. A held read must be released before its result can be expected.
 */
import { listEndpoint } from '@velmora/core/list-table/list-requests';
import { SITE_ALLOWANCE_LIST_ADDRESS as LIST } from '@velmora/core/settings/site-allowance-list-address';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ListTable } from './list-table';

const APP = (
  <main className="p-6">
    <ListTable address={LIST} />
  </main>
);

/**
 * The query is put in the address before the app opens, so a test can start in a state that a link
 * or a reload would give.
 */
const openList = (query = '') =>
  openApp({
    app: APP,
    at: `/settings/browser${query}`,
    async prepare(site) {
      // The numbers go past 20 so that there is a second page, and past 9 so that an order by
      // number differs from an order by plain text.
      for (let number = 1; number <= 25; number++) {
        await site.tables.siteAllowances.add({
          personId: 'lin',
          site: `shop-${number}.example`,
          createdAt: '2026-11-01T02:00:00Z',
        });
      }
    },
  });

test('search, order and page are in the address, beside keys that are not the list’s', async () => {
  const { screen, router } = await openList('?install=1&site-allowances.sort=site&site-allowances.page=2');
  const firstRow = screen.getByRole('row').nth(1);
  // Page 2 starts with the 21st row, and the sites are ordered by number. Ordered as plain text,
  // the 21st would be shop-5.
  await expect.element(firstRow).toHaveTextContent('shop-21.example');
  await expect.element(screen.getByRole('button', { name: '下一頁' })).toBeDisabled();
  await expectAccessible();

  // The list is already in ascending order of this column, so one press turns it to descending. It
  // also returns to the first page, whose first row is then shop-25.
  await screen.getByRole('button', { name: '網站', exact: true }).click();
  await expect.element(firstRow).toHaveTextContent('shop-25.example');
  // The space at the end does not take part in the match: shop-1 and shop-10 to shop-19 are found,
  // and shop-19 is first in descending order. The box must still keep the space, or a person could
  // not go on to type a second word.
  await screen.getByRole('searchbox').fill('shop-1 ');
  await expect.element(firstRow).toHaveTextContent('shop-19.example');
  await expect.element(screen.getByRole('searchbox')).toHaveValue('shop-1 ');
  // The minus sign stands for descending. The page key is gone after the new order and search,
  // while `install`, which belongs to something else, is kept.
  expect(router.state.location.search).toBe(
    '?install=1&site-allowances.search=shop-1+&site-allowances.sort=-site',
  );

  await screen.getByRole('button', { name: '清除篩選' }).click();
  await expect.element(screen.getByRole('searchbox')).toHaveValue('');
});

test('the button that started a read has the focus again afterwards', async () => {
  const { screen, site } = await openList();
  const title = screen.getByRole('button', { name: '網站', exact: true });
  // The press starts a read that takes the table off the screen. The locator finds the new button
  // afterwards, and that one must have the focus.
  await title.click();
  await expect.element(screen.getByRole('columnheader').first()).toHaveAttribute('aria-sort', 'ascending');
  await expect.element(title).toHaveFocus();

  // The button is not on the screen during a long read. The list then has the focus, so that the keyboard can continue
  // there.
  const held = await site.hold(listEndpoint(LIST));
  // Enter reaches the title only because the focus came back to it above.
  await userEvent.keyboard('{Enter}');
  await held.arrived();
  await expect.element(screen.getByTestId('list-table')).toHaveFocus();
  await held.release();
  await expect.element(title).toHaveFocus();

  // Page 2 is the last page, so the button that was pressed is now disabled and cannot take the
  // focus. The button of the current page gets it instead.
  await screen.getByRole('button', { name: '下一頁' }).click();
  await expect.element(screen.getByRole('button', { name: '第 2 頁' })).toHaveFocus();
});

test('a refused order shows the reason, and 清除篩選 resets it', async () => {
  // The column comes from the address, so the list can be asked for an order that no title offers.
  const { screen } = await openList('?site-allowances.sort=secret');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('不能用這個欄位排序。');
  await screen.getByRole('button', { name: '清除篩選' }).click();
  await expect.element(screen.getByText('第 1 / 2 頁，共 25 筆')).toBeVisible();
});

test('a row is deleted after the site’s question, which stays open after a failure', async () => {
  const { screen, site } = await openList();
  const dialog = screen.getByRole('alertdialog');
  await screen.getByRole('button', { name: '移除 shop-3.example' }).click();
  await expect.element(dialog).toHaveTextContent('要移除「shop-3.example」嗎？');

  // Only one DELETE fails. The dialog must stay open with the reason, so that the second press
  // below needs no new press on the row.
  await site.disturb({ method: 'DELETE', times: 1, answer: { status: 500 } });
  await dialog.getByRole('button', { name: '移除' }).click();
  await expect.element(dialog).toHaveTextContent('沒有完成，請再試一次。');
  // The site executes the next attempt, but its response is lost.
  await site.disturb({ method: 'DELETE', times: 1, loseResponse: true });
  await dialog.getByRole('button', { name: '移除' }).click();
  // The row is gone from the site although no response arrived, so the count must fall from 25 to
  // 24.
  await expect.element(screen.getByText('第 1 / 2 頁，共 24 筆')).toBeVisible();
});

test('both kinds of filters are in the address; amounts are shown as points, and a missing one as a dash', async () => {
  const table = {
    columns: [{ key: 'charge', label: '點數', type: 'points' }],
    filters: [
      { key: 'kind', label: '種類', type: 'select', options: [{ value: 'chat', label: '對話' }] },
      { key: 'day', label: '日期', type: 'date_range' },
    ],
  };
  const meta = { total: 2, per_page: 20, current_page: 1, last_page: 1 };
  const body = {
    outcome: 'page',
    table,
    data: [
      { id: 1, charge: 3 },
      { id: 2, charge: null },
    ],
    meta,
    state: {},
  };
  const { screen, router } = await openApp({
    app: APP,
    at: '/settings/browser?site-allowances.from.day=2026-11-01&site-allowances.to.day=2026-11-03',
    // The whole answer is replaced, so the columns and filters on the screen are those of `table`
    // above and not those of the site's own list.
    prepare: (site) => site.disturb({ path: LIST, answer: { body } }),
  });
  // The charge of 3 is shown divided by 1000. The null charge must not look like an amount of 0.
  await expect.element(screen.getByRole('cell', { name: '0.003' })).toBeVisible();
  await expect.element(screen.getByRole('cell', { name: '—' })).toBeVisible();
  // One date range takes two keys in the address, `from.day` and `to.day`, whereas the select
  // below writes a single `filter.kind`.
  await expect.element(screen.getByRole('main')).toHaveTextContent(/2026\/11\/01.*2026\/11\/03/);

  await screen.getByRole('combobox', { name: '種類' }).click();
  await screen.getByRole('option', { name: '對話' }).click();
  await expect.poll(() => router.state.location.search).toContain('site-allowances.filter.kind=chat');
});

test('when the person returns to the window, the list is read again while its rows stay visible', async () => {
  const { screen, site } = await openList();
  await expect.element(screen.getByText('shop-3.example')).toBeVisible();
  await site.tables.siteAllowances.add({
    personId: 'lin',
    site: 'new.example',
    createdAt: '2026-11-02T02:00:00Z',
  });
  // Holding the read gives time to check that the old rows are still there while it runs.
  const read = await site.hold(listEndpoint(LIST));
  comeBackToWindow();
  await read.arrived();
  await expect.element(screen.getByText('shop-3.example')).toBeVisible();
  // The next press must reach the row that the person aims at.
  const firstRow = screen.getByRole('row').nth(1);
  // The text is taken before the new rows arrive, because the locator would later find whatever
  // row is first by then.
  const aimedAt = (await firstRow.findElement()).textContent;
  // The pointer first goes elsewhere, so that the next hover is a move onto the row.
  await userEvent.hover(screen.getByRole('searchbox'));
  await userEvent.hover(firstRow.getByRole('button'));
  await read.release();
  await expect.element(screen.getByText('new.example')).toBeVisible();
  // The new row is in the list by now, but it must not have pushed away the row under the pointer.
  await expect.element(firstRow).toHaveTextContent(aimedAt);

  // What is removed meanwhile does not come back with the older response.
  const late = await site.hold(listEndpoint(LIST), { at: 'response' });
  comeBackToWindow();
  await late.arrived();
  await screen.getByRole('button', { name: '移除 new.example' }).click();
  await screen.getByRole('alertdialog').getByRole('button', { name: '移除' }).click();
  // There were 26 rows with new.example, so 25 remain after its removal. The held response is from
  // before the removal.
  const count = screen.getByText('第 1 / 2 頁，共 25 筆');
  await expect.element(count).toBeVisible();
  await late.release();
  // Without this wait, the last check could pass before the late response had a chance to change
  // the screen.
  await nextFrames();
  await expect.element(count).toBeVisible();
});
