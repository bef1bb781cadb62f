import { blankFieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { VIEW_ENDPOINTS } from '@velmora/core/table-view/view-endpoints';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useViewMaking } from '../use-view-making';
import { ViewMaking } from './view-making';

/** A page whose kind of view needs a certain field. */
function Page() {
  const [picked, setPicked] = useState('');
  const { data } = useViewList('calendar');
  const flow = useViewMakeFlow('calendar', setPicked);
  const making = useViewMaking();
  return (
    <main>
      <button type="button" onClick={making.openSourceChoice}>
        新增行事曆
      </button>
      <p data-test="views">
        {data?.data.map(({ id, name }) => (id === picked ? `【${name}】` : name)).join()}
      </p>
      <ViewMaking
        making={making}
        flow={flow}
        kind="calendar"
        seed={{ ...blankFieldDraft(0), name: '日期', type: 'datetime' }}
        requires={(fields) =>
          fields.some(({ type }) => type === 'datetime') ? null : '還需要一個日期欄位。'
        }
      />
    </main>
  );
}

test("儲存 is disabled until the kind's required fields exist, and a view whose dialog was closed early is listed but not picked", async () => {
  const { site, router } = await openApp({ app: Page, at: '/calendar', seed: ['customData'] });
  await page.getByRole('button', { name: '新增行事曆' }).click();
  await expect.element(page.getByTestId('source-new')).toBeVisible();
  await expect.element(page.getByTestId('source-template')).toBeVisible();
  await page.getByTestId('source-new').click();
  await userEvent.keyboard('潮汐');
  const save = page.getByTestId('save-table');
  await expect.element(save).toBeEnabled();
  // This removes one of the fields between 標題 and 內容.
  await page.getByRole('button', { name: '移除欄位' }).nth(1).click();
  await expect.element(page.getByTestId('new-table-requires')).toHaveTextContent('還需要一個日期欄位。');
  await expect.element(save).toBeDisabled();
  await page.getByRole('button', { name: '取消' }).click();

  await page.getByRole('button', { name: '新增行事曆' }).click();
  await page.getByTestId('source-new').click();
  await userEvent.keyboard('潮汐');
  const held = await site.hold(VIEW_ENDPOINTS.calendar.make);
  await save.click();
  await held.arrived();
  await router.navigate('/calendar/other');
  await expect.element(save).not.toBeInTheDocument();
  await held.release();
  await expect.element(page.getByTestId('views')).toHaveTextContent(/(^|,)潮汐(,|$)/);
});

test('a table that was created elsewhere since the page was opened can be chosen', async () => {
  const { site } = await openApp({ app: Page, at: '/calendar', seed: ['customData'] });
  const openTables = async () => {
    await page.getByRole('button', { name: '新增行事曆' }).click();
    await page.getByTestId('source-existing').click();
  };
  await openTables();
  await expect.element(page.getByText('活動', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: '取消' }).click();
  await site.services.customData.makeTable({ name: '潮汐', fields: {}, rows: [] });
  await openTables();
  await expect.element(page.getByText('潮汐', { exact: true })).toBeVisible();
});
