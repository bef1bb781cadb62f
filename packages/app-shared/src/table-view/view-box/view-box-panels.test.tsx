/*
 * Drives the settings dialog of a board view in a browser, against seeded data. openBox mounts a
 * small app that reads the view and its table from the same lists as a page, and returns the app,
 * whose site records requests and can fail or delay them. Tests that check what is saved go
 * through savedBody, which presses 儲存 and returns the body of the request. A failure has to be set
 * up before the click that causes its request.
 */
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { FIELD_PERMISSION_READ_FAILED } from '@velmora/core/table-view/field-lists';
import { KEEP_ONE_SHOWN } from '@velmora/core/table-view/field-layout/layout-guards';
import { fieldPermissionsEndpoint } from '@velmora/core/table-view/field-permissions';
import { CANDIDATES_READ_FAILED } from '@velmora/core/permission/permission-words';
import { viewEndpoints, type ViewBody } from '@velmora/core/table-view/view-endpoints';
import { VIEW_LIST_PATHS } from '@velmora/core/table-view/view-list-paths';
import type { TableView } from '@velmora/core/table-view/table-view';
import {
  useTableList,
  useTableListReads,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { ViewBox } from './view-box';

/**
 * A locator searches anew at each use, so these constants can be made before a dialog exists and
 * still work in the next test.
 */
const dialog = page.getByRole('dialog', { name: '看板設定' });

/**
 * The result of `change` is spread over the view at each render of Box, so an override such as
 * can_edit: false still holds after the list is read again.
 */
async function openBox(
  tab: string,
  change: (view: TableView<'board'>) => Partial<TableView<'board'>> = () => ({}),
) {
  function Box() {
    const tables = useTableList();
    const { ensureLoaded } = useTableListReads(tables);
    useEffect(() => void ensureLoaded(), [ensureLoaded]);
    const view = useViewList('board').data?.data.find(({ id }) => id === SEEDED_VIEWS.picks);
    // Stays undefined until both the view and the list of tables have arrived, and the dialog is
    // not mounted before that.
    const table: CustomTable | undefined = useTableListTables(tables).find(
      ({ id }) => id === view?.custom_table_id,
    );
    // Closing has to unmount ViewBox, because the last test checks a deletion that outlives its
    // dialog.
    const [isOpen, setIsOpen] = useState(true);
    return (
      <main>
        {isOpen && view && table && (
          <ViewBox
            kind="board"
            view={{ ...view, ...change(view) }}
            table={table}
            openTab={tab}
            onClose={() => setIsOpen(false)}
            onSaved={() => {}}
            onDeleted={() => {}}
            onPublished={() => {}}
          />
        )}
      </main>
    );
  }
  const app = await openApp({ app: Box, at: '/board', seed: ['customData'] });
  await expect.element(dialog).toBeVisible();
  return app;
}

const panel = dialog.getByRole('tabpanel', { name: '視圖欄位' });
const cardOf = (name: string) => panel.getByRole('group', { name, exact: true });
const buttonOf = (card: string, name: string) => cardOf(card).getByRole('button', { name });
const settingsOf = (name: string) => page.getByRole('dialog', { name: `「${name}」的設定` });
const save = dialog.getByRole('button', { name: '儲存' });

/** The names of the fields. The hidden ones are after a bar. */
const cards = () =>
  [...document.querySelectorAll('[data-test=field-layout-card], [data-test=field-layout-divider]')]
    .map((item) => (item.matches('[data-test=field-layout-divider]') ? '|' : item.getAttribute('aria-label')))
    .join(' ');

async function drag(from: string, to: Element | Locator, down = 0.5) {
  const dragged = await pickUp((await cardOf(from).findElement()).querySelector('[data-test=layout-grip]')!);
  await dragged.moveTo(to, down);
  await dragged.release();
}

/**
 * The click does not wait for the request, so the poll does. It passes at exactly one save
 * request, so index 0 exists afterwards.
 */
const savedBody = async (site: Awaited<ReturnType<typeof openBox>>['site']) => {
  await save.click();
  await expect.poll(() => site.askedFor(viewEndpoints.board.save)).toHaveLength(1);
  return (await site.askedFor(viewEndpoints.board.save))[0]!.body as ViewBody;
};

test('the fields of a view can be arranged with the mouse and the keyboard', async () => {
  const { site } = await openBox('layout');
  await expect.poll(cards).toMatch(/^標題 封面 內容 定價 書區 作者 標籤 .* \|$/);
  await expect.element(panel.getByText('沒有隱藏的欄位。')).toBeVisible();
  await expect.element(buttonOf('內容', '寬度：一半')).toBeDisabled();

  await buttonOf('作者', '寬度：一半').click();
  await expect.element(buttonOf('作者', '寬度：一半')).toHaveAttribute('aria-pressed', 'true');
  // For fields that share a line, the side of the pointer decides where the field is dropped.
  await drag('標籤', cardOf('定價'));
  // 標籤 stood behind 作者. Dropped on 定價, it takes the place before it, and 定價, 書區 and 作者 move back
  // by one.
  await expect.poll(cards).toMatch(/^標題 封面 內容 標籤 定價 書區 作者 上架日 /);

  await buttonOf('封面', '隱藏').click();
  // The press changes the button's name and moves the card behind the bar. The focus has to
  // follow, or the next Enter would not reach the button. One click and two Enters leave the field
  // hidden, shown and hidden again.
  await expect.element(buttonOf('封面', '顯示')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(buttonOf('封面', '隱藏')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(cards).toMatch(/^標題 內容 標籤 .* \| 封面$/);
  await expectAccessible();

  const { field_layout: layout } = await savedBody(site);
  // The first six are now 標題, 內容, 標籤, 定價, 書區 and 作者. The last one is half wide because of the
  // click above, and 封面 is missing here because hidden fields come last.
  expect(layout?.map(({ width, hidden }) => (hidden ? 'hidden' : width)).slice(0, 6)).toEqual([
    ...['full', 'full', 'third', 'half', 'half', 'half'],
  ]);
  expect(layout?.at(-1)?.hidden).toBe(true);
});

/** Hides all fields except 標題 and 內容. */
const builtinsAlone = [
  { entry: 'title', width: 'full', hidden: false } as const,
  { entry: 'content', width: 'full', hidden: false } as const,
  ...Array.from({ length: 60 }, (_, id) => ({
    entry: fieldTokenOf(id),
    width: 'third' as const,
    hidden: true,
  })),
];

test('the last shown field that people can fill in cannot be hidden', async () => {
  // The layout starts with 標題 and 內容 shown and the ids 0 to 59 hidden. Once 內容 is hidden too, 標題
  // is the last one left, so its button is disabled and its description gives the reason.
  await openBox('layout', () => ({ field_layout: builtinsAlone }));
  await buttonOf('內容', '隱藏').click();
  await expect.element(buttonOf('標題', '隱藏')).toBeDisabled();
  await expect.element(buttonOf('標題', '隱藏')).toHaveAccessibleDescription(KEEP_ONE_SHOWN);
});

test('a person who may not change the view sees its layout as read-only', async () => {
  await openBox('layout', () => ({ field_layout: builtinsAlone, can_edit: false }));
  await expect.poll(cards).toMatch(/^標題 內容 \| /);
  // Counts inside the panel only, so controls elsewhere in the dialog don't matter. Draggable
  // elements count as well as buttons, since dragging would also change the layout.
  const enabled = () => panel.element().querySelectorAll('button:enabled, [draggable=true]').length;
  await expect.poll(enabled).toBe(0);
  await expect.element(buttonOf('標題', '隱藏')).not.toHaveAccessibleDescription(KEEP_ONE_SHOWN);
});

test('the settings of a field are saved with the view', async () => {
  const { site, asked } = await openBox('layout');
  await buttonOf('選書人', '欄位設定').click();
  const person = settingsOf('選書人');
  const keeps = person.getByRole('button', { name: '篩選器為空時，填入預設值' });
  await expect.element(keeps).toBeDisabled();
  await person.getByRole('textbox', { name: '選書人' }).click();
  await userEvent.keyboard('吳思穎');
  await page.getByRole('button', { name: /^吳思穎/ }).click();
  await person.getByRole('button', { name: '預設篩選值：目前的使用者' }).click();
  await keeps.click();
  await expectAccessible();
  await person.getByRole('button', { name: '套用' }).click();

  // The name of the person is shown before the view is saved.
  await buttonOf('選書人', '欄位設定').click();
  await expect.element(person.getByText('吳思穎')).toBeVisible();
  await expect.element(keeps).toHaveAttribute('aria-pressed', 'true');
  // Without a default filter value, the switch is off and disabled.
  await person.getByRole('button', { name: '預設篩選值：目前的使用者' }).click();
  await expect.element(keeps).toBeDisabled();
  await expect.element(keeps).toHaveAttribute('aria-pressed', 'false');
  // An accidental Escape must not discard the settings.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked.length).toBe(1);
  // The question is answered with no, so the dialog stays open with its changes.
  asked.pop()!.answer(false);
  await expect.element(keeps).toBeVisible();
  // 取消 drops the changes of this second visit. That is why the saved settings below still have
  // current_user and keeps_default_filter: true, although both were switched off here.
  await person.getByRole('button', { name: '取消' }).click();
  await expect.element(person).not.toBeInTheDocument();

  await buttonOf('定價', '欄位設定').click();
  const price = settingsOf('定價');
  await price.getByRole('textbox', { name: '後綴' }).click();
  await userEvent.keyboard(' 元 ');
  // The spaces stay in the text box, but the preview and the saved suffix are without them: ' 元 '
  // becomes '元'.
  await expect.element(price.getByRole('textbox', { name: '後綴' })).toHaveValue(' 元 ');
  await expect.element(price.getByText('NT$100元')).toBeVisible();
  await price.getByRole('spinbutton', { name: '定價最小' }).click();
  await userEvent.keyboard('100');
  await price.getByRole('button', { name: '套用' }).click();

  await buttonOf('標題', '欄位設定').click();
  const title = settingsOf('標題');
  await title.getByRole('textbox', { name: '預設值' }).click();
  // Two spaces are no default value: 標題 is saved with required: true and without a default_value.
  await userEvent.keyboard('  ');
  await title.getByRole('button', { name: '必填欄位' }).click();
  await title.getByRole('button', { name: '套用' }).click();

  const { field_layout: layout = [] } = await savedBody(site);
  // Takes off the token, the width and the visibility, which leaves the settings. Entries with
  // nothing left are filtered out. The other three come in the order of the layout, not of the
  // edits: 標題 was edited last but is first.
  const settings = layout.map(({ entry: _entry, width: _width, hidden: _hidden, ...kept }) => kept);
  expect(settings.filter((kept) => Object.keys(kept).length > 0)).toEqual([
    { required: true },
    { prefix: 'NT$', suffix: '元', default_filter: { min: '100' } },
    { default_value: 'wu', default_filter: { any: ['current_user'] }, keeps_default_filter: true },
  ]);
});

test('a 預設值 that does not suit the type of its field stays in the dialog, which says why', async () => {
  const { site } = await openBox('layout');
  await buttonOf('訂書信箱', '欄位設定').click();
  const settings = settingsOf('訂書信箱');
  await settings.getByRole('textbox', { name: '訂書信箱' }).first().click();
  await userEvent.keyboard('向店長詢問');
  await settings.getByRole('button', { name: '套用' }).click();
  await expect.element(settings.getByRole('status')).toHaveTextContent('預設值不是電子郵件地址。');
  await settings.getByRole('textbox', { name: '訂書信箱' }).first().click();
  await userEvent.keyboard('{Control>}a{/Control}shop@wave.example');
  await settings.getByRole('button', { name: '套用' }).click();
  await expect.element(settings).not.toBeInTheDocument();
  const { field_layout: layout = [] } = await savedBody(site);
  // An entry without a default value gives [] and disappears in flatMap, so the result also shows
  // that no other field got one.
  expect(layout.flatMap((entry) => entry.default_value ?? [])).toEqual(['shop@wave.example']);
});

test.each([
  { card: '出版社', has: ['必填欄位'], hasNot: ['預設值', '預設篩選值', '前綴'] },
  { card: '登錄時間', has: [], hasNot: ['必填欄位', '預設值', '預設篩選值', '前綴'] },
  { card: '內容', has: ['必填欄位', '預設值'], hasNot: ['預設篩選值', '前綴'] },
])('the settings of $card are those of its type', async ({ card, has, hasNot }) => {
  await openBox('layout');
  await buttonOf(card, '欄位設定').click();
  const settings = settingsOf(card);
  // This has to come first. query() does not wait, so before the dialog is drawn the checks for
  // missing words would pass without proving anything.
  await expect.element(settings.getByText('這個欄位不能加前綴和後綴。')).toBeVisible();
  for (const words of has) await expect.element(settings.getByText(words, { exact: true })).toBeVisible();
  // `exact` is needed because 前綴 is also part of the sentence checked above, which would make this
  // fail for each of the three cards.
  for (const words of hasNot) expect(settings.getByText(words, { exact: true }).query()).toBeNull();
});

const permissions = dialog.getByRole('tabpanel', { name: '欄位權限' });
const ownList = permissions.getByRole('button', { name: '獨立設置欄位權限' });

test('a field and a choice can have their own Grant Lists', async () => {
  const { site } = await openBox('field-permission');
  // A card's button also holds the state of its field, such as 自訂, so the pattern fixes only the
  // start of the name.
  const cardButton = (name: string) => permissions.getByRole('button', { name: new RegExp(`^${name}`) });
  await cardButton('登錄時間').click();
  await ownList.click();
  await expect.element(cardButton('登錄時間')).toHaveTextContent('自訂');
  // Removing the entry leaves an empty list, which differs from having no list of its own: nobody
  // can see the field, the owner included.
  await permissions.getByRole('button', { name: /^移除/ }).click();
  await expect.element(permissions.getByText('沒有人能看到這個欄位，視圖擁有者也一樣。')).toBeVisible();

  // A field whose switch is turned on and off again is not saved.
  await cardButton('定價').click();
  await ownList.click();
  await ownList.click();
  await expect.element(permissions.getByText('能進入這個視圖的人都能編輯這個欄位')).toBeVisible();

  await cardButton('書區').click();
  const choice = permissions.getByRole('group', { name: '海洋' });
  await choice.getByRole('button', { name: '獨立設置選項權限' }).click();
  await expect.element(choice.getByText('所有專案成員').first()).toBeVisible();
  await expectAccessible();

  const body = await savedBody(site);
  // Only 登錄時間 is left, with its empty list. 定價 has no entry, because its switch was turned off
  // again.
  expect(Object.values(body.field_grants ?? {})).toEqual([[]]);
  // These grants are nested by field and then by choice, so the lists are two levels down. The one
  // list is that of 海洋, with a single entry.
  expect(Object.values(body.option_grants ?? {}).flatMap((lists) => Object.values(lists))).toEqual([
    [expect.objectContaining({ words: ['edit'] })],
  ]);
});

test('a field can only get its own permission list once the people who can be added were read', async () => {
  // Starts on another tab, so that the failure is in place before 欄位權限 asks for the candidates.
  const { site } = await openBox('basic');
  const path = `${VIEW_LIST_PATHS.board}/:id/permissions/candidates/:place`;
  await site.disturb({ path, answer: { status: 500 }, times: 1 });
  await dialog.getByRole('tab', { name: '欄位權限' }).click();
  await expect.element(permissions.getByText(CANDIDATES_READ_FAILED)).toBeVisible();
  await expect.element(ownList).toBeDisabled();
  await permissions.getByRole('button', { name: '再試一次' }).click();
  await ownList.click();
  await expect.element(permissions.getByRole('row', { name: /所有專案成員/ })).toBeVisible();
});

test('lists that cannot be read show an error, and the other tabs can still be saved', async () => {
  const { site } = await openBox('basic');
  await site.disturb({
    method: 'GET',
    path: fieldPermissionsEndpoint.path,
    answer: { status: 500 },
    times: 1,
  });
  await dialog.getByRole('tab', { name: '欄位權限' }).click();
  await expect.element(permissions.getByRole('alert')).toHaveTextContent(FIELD_PERMISSION_READ_FAILED);
  // Here the switch is missing altogether, while candidates that could not be read only disable
  // it.
  await expect.element(ownList).not.toBeInTheDocument();
  await expect.element(save).toBeEnabled();
  await permissions.getByRole('button', { name: '再試一次' }).click();
  await expect.element(ownList).toBeVisible();
});

test('a view that could not be deleted is reported, also if its settings were closed meanwhile', async () => {
  const { site } = await openBox('basic');
  await dialog.getByRole('button', { name: '刪除看板' }).click();
  const { method, path } = viewEndpoints.board.delete;
  // The answer is held back, so that the dialog can be closed while the deletion is still under
  // way. The hold and the failure both have to be set before the click.
  const held = await site.hold(viewEndpoints.board.delete);
  await site.disturb({ method, path, times: 1, answer: { status: 500 } });
  await dialog.getByRole('button', { name: '刪除', exact: true }).click();
  // Escape must come after the request has arrived, otherwise the test would not cover a dialog
  // closed during the deletion.
  await held.arrived();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await held.release();
  await expect.element(page.getByText(/^「選書」：/)).toBeVisible();
});
