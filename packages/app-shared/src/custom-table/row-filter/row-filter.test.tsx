/*
 * Runs the Row Filter in a real browser page with seeded books and checks the rows, the badge and
 * the stored filters. Most tests open the dataset page with `Bar` as its toolbar; the last one
 * builds its own page from `SeveralViews`, to change the views while the menu is open. The
 * locators below are shared and are looked up again at each use, so they still work after the menu
 * closes and reopens. Steps within a test build on each other: later counts include the filters
 * set before.
 */
import { pickEndpoints } from '@velmora/core/custom-table/field-input/pick-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { drawnViewFiltersOf } from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import { createRowFilterStore } from '@velmora/hooks/custom-table/row-filter/row-filter-store';
import { useViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import {
  useTableList,
  useTableListReads,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import { useLocalMemory } from '@velmora/hooks/platform/platform-context';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { useEffect, useState } from 'react';
import { SEEDED_VIEWS } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { useDatasetRowFilter } from '@velmora/hooks/dataset/use-dataset-view';
import { createRowStateStore } from '@velmora/hooks/table-view/row-state-store';
import { openDatasetPage } from '@velmora/test-kit/custom-data/open-dataset-page';
import { expect, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { RowFilterButton } from './row-filter-button';

/**
 * Connects the button to the stores of the opened page, so that a test can read the same stores
 * that the menu writes.
 */
function Bar({ stores }: { stores: DatasetStores }) {
  const filters = useDatasetRowFilter(stores);
  return (
    <header className="flex justify-end gap-2 border-b border-line p-2.5">
      <RowFilterButton filters={filters} rowState={stores.rowState} />
    </header>
  );
}

const menu = page.getByRole('dialog', { name: '篩選' });
const opener = page.getByRole('button', { name: '篩選', exact: true });

/**
 * The exact match matters: 「標題」 would otherwise also find 「標題條件」, and 「在架上」 also 「在架上條件」.
 */
const control = (name: string) => menu.getByLabelText(name, { exact: true });
const state = menu.getByRole('combobox', { name: '資料狀態' });
const clear = menu.getByRole('button', { name: '清除篩選' });
/**
 * Undefined means that there is no badge, which is how the button shows a count of zero.
 */
const badge = async () => (await opener.findElement()).querySelector('[data-test=count-badge]')?.textContent;

/**
 * The options are looked up on the whole page and not within the menu, so this also works if the
 * list is drawn outside it.
 */
async function pick(field: Locator, choice: string) {
  await field.click();
  await page.getByRole('option', { name: choice, exact: true }).click();
}

test('typed text filters the rows once the typing pauses, the focus leaves or the menu closes', async () => {
  const { titles, site } = await openDatasetPage(Bar);
  await expect.poll(titles).toContain('燈塔管理員');
  // From here time moves only by `passTime`, so a filter that applies without it was caused by the
  // focus or by closing the menu.
  stopTime();
  await opener.click();
  await control('標題').click();
  await expect.element(clear).toBeDisabled();

  // The text is still being composed by an input method. Even a second, far more than the pause of
  // 300 ms used below, must not apply it.
  await compose('潮ㄐ');
  await passTime(1000);
  expect(await badge()).toBe(undefined);
  await endComposing('潮間');
  await passTime(300);
  await expect.poll(titles).toEqual(['潮間帶']);
  // No time passes after 「燈」 is typed, so the rows can change only because closing the menu
  // applies the waiting text.
  await userEvent.keyboard('{Backspace}{Backspace}燈{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.poll(titles).toEqual(['燈塔管理員']);

  await opener.click();
  await expect.element(control('標題')).toHaveValue('燈');
  const reads = async () => (await site.askedFor(rowsListEndpoints.rows)).length;
  // The number of row requests so far. It shows below whether a half-entered range has asked for
  // rows.
  const before = await reads();
  await control('定價最小').click();
  // Tab goes from the smallest price to the largest within one line. Applying 300 on its own would
  // load rows for a range that is not finished yet.
  await userEvent.keyboard('300{Tab}500');
  await nextFrames();
  // The badge still counts only the title, and no request was added.
  expect([await badge(), await reads()]).toEqual(['1', before]);
  // The focus now leaves the range as a whole. It counts as one filter although it has two
  // numbers, so the title and the price give 2.
  await control('標題').click();
  await expect.poll(badge).toBe('2');

  // Text that has not been applied yet is cleared by 「清除篩選」 too.
  await userEvent.keyboard('塔');
  await clear.click();
  // Waits out the typing pause, since a timer left running would bring 「塔」 back after the clear.
  await passTime(300);
  await expect.element(control('標題')).toHaveValue('');
  await expect.element(control('定價最大')).toHaveValue(null);
  // The clear button has just been disabled, so the focus must be on the menu itself for the
  // keyboard to go on working.
  await expect.element(menu.getByRole('group', { name: '篩選', exact: true })).toHaveFocus();
  await expect.poll(titles).toContain('環島慢車');
  expect(await badge()).toBe(undefined);
});

test('each kind of field has its own control, and most can find rows without a value', async () => {
  const { titles, stores } = await openDatasetPage(Bar);
  // Reads the filters kept for this view, one entry per line. A view without kept filters gives an
  // empty list.
  const filters = () => Object.values(stores.rowFilter.getState().kept[SEEDED_VIEWS.allBooks] ?? {});
  await opener.click();

  // 「空值」 needs no number, so the number boxes go away. 「依條件」 brings them back and also removes the
  // stored filter, which is why the list is empty again.
  await pick(control('定價條件'), '空值');
  await expect.element(control('定價最小')).not.toBeInTheDocument();
  await pick(control('定價條件'), '依條件');
  await expect.element(control('定價最小')).toBeVisible();
  expect(filters()).toEqual([]);
  // This field has no separate condition, so its line offers nothing but its own choices.
  await expect.element(control('在架上條件')).not.toBeInTheDocument();

  // The second pick moves the same line to another choice and adds no second filter.
  await pick(control('在架上'), '在倉庫');
  await pick(control('在架上'), '在架上');
  await pick(control('封面'), '非空值');
  await pick(control('書區'), '海洋');
  await pick(control('書區'), '童書');
  // Closes the open list of 書區 only. The menu stays, and the next steps go on in it.
  await userEvent.keyboard('{Escape}');
  await expect.poll(titles).toEqual(['燈塔管理員', '潮間帶']);

  const days = menu.getByRole('group', { name: '上架日' }).getByRole('button');
  await days.first().click();
  await page.getByRole('button', { name: '今天' }).click();
  await page.getByRole('button', { name: '完成' }).click();
  await expect.poll(titles).toEqual([]);
  // The calendar has its own buttons, and finishing there must not count as a click outside the
  // menu.
  await expect.element(menu).toBeVisible();
  await menu.getByRole('group', { name: '上架日' }).getByRole('button', { name: '清除' }).click();
  await expect.poll(titles).toHaveLength(2);
  // The cleared date leaves no entry behind: 在架上, 封面 and 書區 remain, and the two picks in 書區 share
  // one entry.
  expect(filters()).toHaveLength(3);
  await expectAccessible();

  await pick(state, '封存');
  // A Row State other than 一般 counts as one more: 3 filters and 1 state give 4.
  await expect.poll(badge).toBe('4');
  await clear.click();
  await expect.element(state).toHaveTextContent('一般');
  expect(filters()).toEqual([]);
});

test('a line that the view keeps on 非空值 can be filtered by a text, and shows the text box while that is changed', async () => {
  const { titles } = await openDatasetPage(Bar, {
    prepare: async ({ tables }) => {
      // The view itself holds the title to 「非空值」, so the line starts with a condition that the
      // user did not pick.
      const kept = { default_filter: { presence: 'notEmpty' }, keeps_default_filter: true } as const;
      const title = { entry: 'title', width: 'full', hidden: false, ...kept } as const;
      await tables.tableViews.patch(SEEDED_VIEWS.allBooks, { field_layout: [title] });
    },
  });
  await opener.click();
  await expect.element(control('標題條件')).toHaveTextContent('非空值');
  // Nothing is typed yet, so there is no filter by text to store. The line must still show the
  // text box, or no text could ever be entered.
  await pick(control('標題條件'), '依條件');
  await control('標題').click();
  await userEvent.keyboard('潮{Tab}');
  await expect.poll(titles).toEqual(['潮間帶']);
  await control('標題').click();
  // Emptying the box brings the other rows back, but must not turn the line back to 「非空值」 while
  // the user is editing it.
  await userEvent.keyboard('{Backspace}{Tab}');
  await expect.poll(titles).toContain('燈塔管理員');
  await expect.element(control('標題')).toHaveValue('');
  await pick(control('標題條件'), '空值');
  await expect.poll(titles).toEqual([]);
});

test('people and rows can be searched, and picked ones keep their names', async () => {
  const { titles, site } = await openDatasetPage(Bar);
  const listed = () =>
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => textContent);
  await opener.click();
  await control('選書人').click();
  // The list must be complete before the pick, since the names arrive from a request.
  await expect.poll(listed).toHaveLength(3);
  await page.getByRole('option', { name: '林怡君' }).click();

  // Enter must not pick a person from the results of the previous text.
  const held = await site.hold(pickEndpoints.tablePeople);
  await userEvent.keyboard('查');
  // The request for 「查」 has reached the site but has no answer yet, so the people of the earlier
  // text are the latest known results.
  await held.arrived();
  await expect.element(page.getByText('搜尋中…')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await held.release();
  await expect.element(page.getByText('找不到符合的人員')).toBeVisible();
  // Enter has nothing to pick in an empty result, and Escape closes the list but not the menu.
  await userEvent.keyboard('{Enter}{Escape}');
  await expect.poll(listed).toEqual([]);
  // The last search did not return this person, so the name cannot come from the results on
  // screen.
  await expect.element(menu.getByText('林怡君')).toBeVisible();
  await expect.poll(titles).toEqual(['環島慢車', '潮間帶']);

  await pick(control('出版社'), '浪花文化');
  // Filters of different lines narrow each other: of the two books picked by 林怡君, one is from this
  // publisher.
  await expect.poll(titles).toEqual(['潮間帶']);
  // The first Escape closes the list and the second the menu, which gives the focus back to its
  // button.
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(opener).toHaveFocus();
  await opener.click();
  await expect.element(menu.getByText('浪花文化')).toBeVisible();
});

/** A page that shows several views, as the 看板 does. */
function SeveralViews({ viewIds }: { viewIds: readonly string[] }) {
  const tables = useTableList();
  const { ensureLoaded } = useTableListReads(tables);
  useEffect(() => void ensureLoaded(), [ensureLoaded]);
  // The views keep the order of the view list, not that of `viewIds`. Until the list has loaded
  // there are none.
  const views = useViewList('board').data?.data.filter(({ id }) => viewIds.includes(id)) ?? [];
  const localMemory = useLocalMemory();
  // The stores are made once per mount. Making them on each render would lose the filters whenever
  // `viewIds` changes.
  const [stores] = useState(() => ({
    rowState: createRowStateStore(),
    rowFilter: createRowFilterStore({
      page: 'board',
      localMemory,
      mayLackFields: () => false,
      onChangedWithoutSet() {},
    }),
  }));
  const drawn = drawnViewFiltersOf(views, useTableListTables(tables), null);
  const filters = useViewRowFilters(stores, drawn, () => {});
  return <RowFilterButton filters={filters} rowState={stores.rowState} />;
}

test('a page with several views has a tab for each', async () => {
  // Lets the test change the views from outside React. It does nothing until the effect of `Page`
  // has put the state setter here.
  let draw: (viewIds: readonly string[]) => void = () => {};
  function Page() {
    const [viewIds, setViewIds] = useState<readonly string[]>([]);
    useEffect(() => void (draw = setViewIds), []);
    return (
      <main className="flex flex-1 justify-end p-2">
        <SeveralViews viewIds={viewIds} />
      </main>
    );
  }
  await openApp({ app: Page, at: '/board', seed: ['customData'] });
  // The menu opens with no views, so the field lines give way to a note while the Row State can
  // still be picked.
  await opener.click();
  await expect.element(menu.getByText('選擇一張資料表後才能用欄位篩選')).toBeVisible();
  await expect.element(state).toBeVisible();

  draw([SEEDED_VIEWS.picks, SEEDED_VIEWS.preparations]);
  const tabs = menu.getByRole('tablist', { name: '依視圖篩選' });
  await expect.element(tabs.getByRole('tab', { name: '選書' })).toHaveAttribute('aria-selected', 'true');
  await control('標題').click();
  await userEvent.keyboard('潮');
  // Switching tabs takes the focus from the text box, and the text must end up in the view where
  // it was typed.
  await tabs.getByRole('tab', { name: '活動準備' }).click();
  await expect.element(menu.getByRole('tabpanel', { name: '活動準備' })).toBeVisible();
  await expect.element(control('標題')).toHaveValue('');
  // The tab text is the name followed by its badge, so 「選書」 with one filter reads 「選書1」.
  await expect.element(tabs.getByRole('tab', { name: '選書' })).toHaveTextContent('選書1');
  await expectAccessible();

  // One view is left, so its lines are shown without tabs, and its own filter is still there.
  draw([SEEDED_VIEWS.picks]);
  await expect.element(tabs).not.toBeInTheDocument();
  await expect.element(control('標題')).toHaveValue('潮');
});
