/*
 * Browser tests of making a dataset from a new table, an existing table or a template. Each starts
 * at the choice between the three, which `openChoice` leaves open, and ends by looking at the
 * page, often also at the site's tables. Lost and held responses show that one press makes one
 * view, and that a late answer still reaches the person.
 */
import { blockEndpoints } from '@velmora/core/conversation/blocks/person-block-requests';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import DatasetApp from '../dataset-app';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';

const { make, makeFromTemplate } = viewEndpoints.dataset;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('dialog', { name });
const heading = () => page.getByRole('heading', { level: 1 });
const listed = (name: string) => page.getByRole('navigation', { name: '資料集列表' }).getByText(name);

/**
 * The small `document` app gives the last test somewhere else to go. `prepare` can fill the site
 * before the choice is opened.
 */
async function openChoice(at = '/dataset', prepare?: OpenAppOptions['prepare']) {
  const apps = { document: () => <h1>文檔</h1> };
  const app = await openApp({ app: DatasetApp, at, apps, seed: ['customData'], prepare });
  await page.getByTestId('new-view').click();
  await expect.element(box('新增資料集')).toBeVisible();
  return app;
}

test('a view with a new table is created once, and its dialog stays until the site has responded', async () => {
  const { site, path } = await openChoice();
  await expectAccessible();
  await page.getByTestId('source-new').click();
  await expect.element(page.getByTestId('new-table-name')).toHaveFocus();
  await userEvent.keyboard('點子簿');
  await expect.element(button('儲存')).toBeEnabled();
  await button('新增欄位').click();
  // A field without a name blocks the save. Typing 心得 next names it, which relies on the new field
  // taking the focus.
  await expect.element(button('儲存')).toBeDisabled();
  await userEvent.keyboard('心得');
  await page.getByTestId('new-table-place').click();
  await page.getByRole('option', { name: '港邊書店' }).click();
  await expectAccessible();

  // The first response is lost and the requests are also held. The hold gives time to try to close
  // the dialog, and the loss checks that the table isn't made twice.
  await site.disturb({ method: 'POST', path: make.path, loseResponse: true, times: 1 });
  const held = await site.hold(make);
  await button('儲存').click();
  await held.arrived();
  await expect.element(button('取消')).toBeDisabled();
  // Neither Escape nor 關閉 may take the dialog away while the request is on its way, just as 取消 is
  // disabled.
  await userEvent.keyboard('{Escape}');
  await button('關閉').click();
  await held.release();

  await expect.element(heading()).toHaveTextContent('點子簿');
  await expect.element(box('新增資料表')).not.toBeInTheDocument();
  await expect.element(page.getByRole('columnheader', { name: '心得' })).toBeVisible();
  // The site's own table is read, since a duplicate might not show on the page. `others` has to be
  // empty.
  const [made, ...others] = await site.tables.customTables.where({ name: '點子簿' });
  expect([made!.projectId, others]).toEqual([SEEDED_PROJECTS.harbour, []]);
  const [view] = await site.tables.tableViews.where({ tableId: made!.id });
  await expect.poll(path).toBe(`/dataset/${view!.id}`);
});

test('a view of an existing table opens with its settings, and cannot be closed while it is created', async () => {
  const { site } = await openChoice(`/dataset/${SEEDED_VIEWS.allBooks}`);
  await page.getByTestId('source-existing').click();
  await expect.element(button('確定')).toBeDisabled();
  await page.getByRole('radio', { name: '書籍' }).click();
  await button('確定').click();

  // The settings dialog opens before the view exists: `make` is sent by its 儲存, with the name
  // already typed.
  const name = box('資料集設定').getByRole('textbox', { name: '資料集名稱' });
  await name.fill('缺貨的書');
  const held = await site.hold(make);
  await button('儲存').click();
  await held.arrived();
  await userEvent.keyboard('{Escape}');
  // The request is still held, so Escape must leave the dialog where it is.
  await expect.element(box('資料集設定')).toBeVisible();
  await held.release();
  await expect.element(heading()).toHaveTextContent('缺貨的書');
  await expect.element(listed('缺貨的書')).toBeVisible();
  await expect.element(page.getByText('漁港的早晨')).toBeVisible();
});

test('a template provides the name, and disappears when its owner is blocked; the new view is in view in a long list', async () => {
  const { site } = await openChoice('/dataset', async ({ tables, services: { customData } }) => {
    const { tableId } = (await tables.tableViews.get(SEEDED_VIEWS.allBooks))!;
    // Forty more views make the list long, so the new one is in the viewport only if the list was
    // scrolled to it.
    for (let at = 0; at < 40; at++)
      await customData.makeView({ kind: 'dataset', tableId, name: `第 ${at} 架` });
  });
  await page.getByTestId('source-template').click();
  const create = page.getByTestId('template-start-create');
  const card = page.getByTestId('template-start-template-card').first();
  const more = page.getByTestId('template-start-template-more').first();
  await card.click();
  await expect.element(page.getByTestId('template-start-name')).toHaveValue('讀書會資料集');
  await expectAccessible();

  await more.click();
  await page.getByRole('menuitem', { name: '檢舉' }).click();
  // Escape closes the report and nothing under it. Its radio buttons are gone, and the chosen
  // template can still be used.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('radio').first()).not.toBeInTheDocument();
  await expect.element(create).toBeEnabled();
  await site.disturb({ method: 'POST', path: makeFromTemplate.path, loseResponse: true, times: 1 });
  await page.getByTestId('template-start-name').click();
  // Enter in the name box creates the view, without a click on the button.
  await userEvent.keyboard('{Enter}');
  await expect.element(heading()).toHaveTextContent('讀書會資料集');
  await expect.element(listed('讀書會資料集')).toBeInViewport();
  // The response was lost once, and there is still a single table of that name for this owner.
  expect(await site.tables.customTables.where({ name: '讀書會資料集', ownerId: 'lin' })).toHaveLength(1);

  await page.getByTestId('new-view').click();
  await page.getByTestId('source-template').click();
  await card.click();
  await more.click();
  await page.getByRole('menuitem', { name: /^封鎖/ }).click();
  await button('封鎖').click();
  await expect.element(page.getByTestId('template-start-no-templates')).toBeVisible();
  // Blocking the owner takes the template away but keeps the name that it filled in. With no
  // template left, nothing can be created.
  await expect.element(page.getByTestId('template-start-name')).toHaveValue('讀書會資料集');
  await expect.element(create).toBeDisabled();
  await expect.poll(() => site.askedFor(blockEndpoints.block)).toHaveLength(1);
});

// Both ways of making go through the same steps. `fill` does what each dialog needs before `press`
// can be used, and `name` is what the refusal has to mention.
test.each([
  {
    source: 'source-new',
    request: make,
    async fill() {
      await expect.element(page.getByTestId('new-table-name')).toHaveFocus();
      await userEvent.keyboard('點子簿');
    },
    press: button('儲存'),
    name: '點子簿',
  },
  {
    source: 'source-template',
    request: makeFromTemplate,
    // Choosing the card is enough, because the template brings its name along.
    fill: () => page.getByTestId('template-start-template-card').first().click(),
    press: page.getByTestId('template-start-create'),
    name: '讀書會資料集',
  },
])(
  'a refusal of $name that arrives after the person went to another app is told there',
  async ({ source, request, fill, press, name }) => {
    const { site, router } = await openChoice();
    await page.getByTestId(source).click();
    await fill();
    const { method, path } = request;
    const body = { errors: { name: ['資料表太多了。'] } };
    // There is no `times` here, so the refusal is not limited to the first request.
    await site.disturb({ method, path, answer: { status: 422, body } });
    const held = await site.hold(request);
    await press.click();
    await held.arrived();
    // The person leaves while the request is held, so the refusal arrives when the dialog and its
    // app are no longer on screen.
    void router.navigate('/document');
    await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
    await held.release();
    await expect.element(page.getByText(`「${name}」：資料表太多了。`)).toBeVisible();
  },
);
