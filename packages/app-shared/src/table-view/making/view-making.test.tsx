/*
 * Runs the steps for making a view in a real browser against a test site, on a small page that
 * lists the views and marks the picked one. The tests cover which tables can be saved, what
 * happens when a dialog is closed while its request is still running, and whether the list of
 * tables is read again. Requests are held back where a test has to act before the answer comes.
 */
import { blankFieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useViewMaking } from '../use-view-making';
import { ViewMaking } from './view-making';

const Page = () => <PageOf kind="calendar" />;
const BoardPage = () => <PageOf kind="board" />;

/**
 * Stands in for the page of a kind of view. The flow reports the view to pick through `setPicked`,
 * and that view is written as 【name】, so the text of the list shows both what exists and what is
 * picked. The seed is a date field, so a new table meets the `requires` rule from the start.
 */
function PageOf({ kind }: { kind: 'calendar' | 'board' }) {
  const [picked, setPicked] = useState('');
  const { data } = useViewList(kind);
  const flow = useViewMakeFlow(kind, setPicked);
  const making = useViewMaking();
  return (
    <main>
      <button type="button" onClick={making.openSourceChoice}>
        {kind === 'calendar' ? '新增行事曆' : '新增看板'}
      </button>
      <p data-test="views">
        {data?.data.map(({ id, name }) => (id === picked ? `【${name}】` : name)).join()}
      </p>
      <ViewMaking
        making={making}
        flow={flow}
        kind={kind}
        seed={{ ...blankFieldDraft(0), name: '日期', type: 'datetime' }}
        requires={(fields) =>
          fields.some(({ type }) => type === 'datetime') ? null : '還需要一個日期欄位。'
        }
      />
    </main>
  );
}

test("儲存 is disabled until the kind's required fields exist, and a view whose dialog was closed early is listed but not picked", async () => {
  const { site, router, asked } = await openApp({ app: Page, at: '/calendar', seed: ['customData'] });
  await page.getByRole('button', { name: '新增行事曆' }).click();
  await expect.element(page.getByTestId('source-new')).toBeVisible();
  await expect.element(page.getByTestId('source-template')).toBeVisible();
  await page.getByTestId('source-new').click();
  // The text is typed without a click first, so this also relies on the name field having the
  // focus when the dialog opens.
  await userEvent.keyboard('潮汐');
  const save = page.getByTestId('save-table');
  // The name is typed and the seed supplies the date field, so nothing is missing yet.
  await expect.element(save).toBeEnabled();
  // This removes one of the fields between 標題 and 內容.
  await page.getByRole('button', { name: '移除欄位' }).nth(1).click();
  await expect.element(page.getByTestId('new-table-requires')).toHaveTextContent('還需要一個日期欄位。');
  await expect.element(save).toBeDisabled();
  // The draft was changed, yet this button discards it without a question: `asked` is still empty
  // in the check further down.
  await page.getByRole('button', { name: '取消' }).click();

  await page.getByRole('button', { name: '新增行事曆' }).click();
  await page.getByTestId('source-new').click();
  await userEvent.keyboard('潮汐');
  // The hold must be in place before the press, or the request could be answered before the test
  // acts on the open dialog.
  const held = await site.hold(viewEndpoints.calendar.make);
  await save.click();
  await held.arrived();
  // The page must be told what the site has made, so the dialog stays, and asks nothing.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: '關閉' }).click();
  // Neither Escape nor the close button had an effect: no question was asked, and the save button
  // is still there, disabled by the running save.
  expect([asked, await save.findElement()]).toMatchObject([[], { disabled: true }]);
  // Leaving the page removes the dialog although the request is not answered, which is the early
  // close that the test is about.
  await router.navigate('/calendar/other');
  await expect.element(save).not.toBeInTheDocument();
  await held.release();
  // The name must be a whole entry between commas. A picked view would read 【潮汐】 and not match, so
  // this proves both that it is listed and that it is not picked.
  await expect.element(page.getByTestId('views')).toHaveTextContent(/(^|,)潮汐(,|$)/);
});

test('the settings of a new view close without a question if nothing was changed, and also while it is created', async () => {
  const { site, asked } = await openApp({ app: BoardPage, at: '/board', seed: ['customData'] });
  const settings = page.getByRole('dialog', { name: '看板設定' });
  // Goes from the page to the settings of a new view on the table 活動. Waiting for the name, which
  // is taken from the table, makes sure that the settings are ready before a test goes on.
  const openSettings = async () => {
    await page.getByRole('button', { name: '新增看板' }).click();
    await page.getByTestId('source-existing').click();
    await page.getByRole('radio', { name: '活動' }).click();
    await page.getByRole('button', { name: '確定' }).click();
    await expect.element(settings.getByRole('textbox', { name: '名稱' })).toHaveValue('活動');
  };
  await openSettings();
  await userEvent.keyboard('{Escape}');
  await expect.element(settings).not.toBeInTheDocument();
  expect(asked).toEqual([]);

  await openSettings();
  const held = await site.hold(viewEndpoints.board.make);
  await settings.getByRole('button', { name: '儲存' }).click();
  await held.arrived();
  // Unlike the dialog for a new table, this one can be closed while its request is running.
  await settings.getByRole('button', { name: '取消' }).click();
  await expect.element(settings).not.toBeInTheDocument();
  await held.release();
  // The new view is listed, but not picked.
  await expect.element(page.getByTestId('views')).toHaveTextContent(/(^|,)活動(,|$)/);
});

test('a table that was created elsewhere since the page was opened can be chosen', async () => {
  const { site } = await openApp({ app: Page, at: '/calendar', seed: ['customData'] });
  const openTables = async () => {
    await page.getByRole('button', { name: '新增行事曆' }).click();
    await page.getByTestId('source-existing').click();
  };
  await openTables();
  // The first list must have been read before the dialog is closed. Otherwise the table made below
  // could appear through that first read, and the test would not show that there is a second one.
  await expect.element(page.getByText('活動', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: '取消' }).click();
  // The table is made on the site directly, without the page, so the page can only learn of it by
  // reading the list again when the choices are opened.
  await site.services.customData.makeTable({ name: '潮汐', fields: {}, rows: [] });
  await openTables();
  await expect.element(page.getByText('潮汐', { exact: true })).toBeVisible();
});
