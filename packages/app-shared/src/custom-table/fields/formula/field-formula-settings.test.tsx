/*
 * Tests the formula settings in a browser through the whole field editor, with a seeded site whose
 * answers can be disturbed. `openFormula` mounts the editor on a store of its own and unfolds one
 * formula card. The tests then type, press list items or fold the card, and read the text with
 * `written` and the right to save with `canSave`. A changed formula is checked only after a delay,
 * so most tests pass 500 ms before they expect an answer.
 */
import { fieldListIsIncomplete } from '@velmora/core/custom-table/field-editor/field-list';
import { formulaEndpoints } from '@velmora/core/custom-table/formula/formula-endpoints';
import { editorFor } from '@velmora/core/web/code/editor-drop';
import { createFieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import {
  useTableList,
  useTableListReads,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { useEffect } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useStore } from 'zustand';
import { SEEDED_TABLES } from '../../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { FieldEditor } from '../field-editor';
import { ThisTableContext } from '../settings/this-table-context';

/** Opens the field editor of 書籍 with a new or a saved formula unfolded. */
async function openFormula({
  field = '新公式',
  width = 720,
  ...options
}: { field?: string; width?: number } & Pick<OpenAppOptions, 'prepare'> = {}) {
  // The store is created outside `Screen`, so that renders keep the same one and `canSave` below
  // can read it.
  const store = createFieldListStore();
  function Screen() {
    const list = useTableList();
    const { ensureLoaded } = useTableListReads(list);
    useEffect(() => void ensureLoaded(), [ensureLoaded]);
    const table = useTableListTables(list).find(({ id }) => id === SEEDED_TABLES.books);
    // The table is undefined until the list has been read. `FieldEditor` waits for `loaded`, so it
    // does not render before this effect has filled the store.
    useEffect(() => {
      if (table) store.getState().load(table);
    }, [table]);
    return (
      <main style={{ width }} className="h-full overflow-y-auto p-4">
        <ThisTableContext value={{ id: SEEDED_TABLES.books, readName: () => '書籍' }}>
          {useStore(store, ({ loaded }) => loaded) && <FieldEditor store={store} />}
        </ThisTableContext>
      </main>
    );
  }

  const app = await openApp({ app: Screen, seed: ['customData'], ...options });
  // A locator is resolved each time it is used, so this one may name a card that does not exist
  // yet. For a new field it matches once the name has been typed.
  const card = page.getByRole('group', { name: field, exact: true });
  if (field === '新公式') {
    await page.getByRole('button', { name: '新增欄位' }).click();
    // Nothing is clicked before this, so the step relies on the new card putting the focus in its
    // name box.
    await userEvent.keyboard(field);
    await card.getByRole('combobox', { name: '資料型態' }).click();
    await page.getByRole('option', { name: '公式', exact: true }).click();
  } else {
    await card.getByRole('button', { name: '展開設定' }).click();
  }
  // The code box is loaded lazily. Without this wait, `editorFor` could run before there is an
  // editor in the card.
  await expect.element(card.getByRole('textbox', { name: '公式', exact: true })).toBeVisible();
  const editor = editorFor(await card.findElement())!;
  return {
    ...app,
    card,
    editor,
    /** Returns the formula with "|" for the caret. */
    written() {
      // `head` is the end of the selection that moves. For the text `round()` with `head` at 6,
      // the result is `round(|)`.
      const { head } = editor.state.selection.main;
      const text = editor.state.doc.toString();
      return `${text.slice(0, head)}|${text.slice(head)}`;
    },
    canSave: () => !fieldListIsIncomplete(store.getState()),
  };
}

const option = (name: string) => page.getByRole('option', { name });
/**
 * Gives the text of the first marked place, or undefined if nothing is marked.
 */
const marked = () => document.querySelector('.decoration-wavy')?.textContent;

test('if the functions cannot be read, their list says so and can read them again', async () => {
  const { card } = await openFormula({
    prepare: (site) =>
      site.disturb({ path: formulaEndpoints.functions.path, answer: { status: 500 }, times: 1 }),
  });
  await expect.element(card.getByText('讀不到函式。')).toBeVisible();
  // Only one request was disturbed (`times: 1`), so the second read gets the usual answer with its
  // function groups.
  await card.getByRole('button', { name: '再試一次' }).click();
  await expect.element(card.getByRole('group', { name: '欄位和函式' })).toHaveTextContent('條件');
});

test('a formula can be written with the help of the lists, and its result type is shown', async () => {
  const { editor, written, canSave, site } = await openFormula();
  await expect.element(page.getByText('請輸入公式。')).toBeVisible();
  expect(canSave()).toBe(false);

  // With the clock stopped, the delay before the check cannot run out while the test still looks
  // for the 檢查公式中 line.
  stopTime();
  editor.focus();
  await userEvent.keyboard('pr');
  await expect.element(option('prop')).toHaveAttribute('aria-selected', 'true');
  await option('prop').click();
  await expect.poll(written).toBe('prop("|")');
  await expect.element(option('標題')).toBeVisible();
  await userEvent.keyboard('定');
  await option('定價').click();
  await expect.poll(written).toBe('prop("定價")|');
  await userEvent.keyboard(' * 2');
  await expect.element(page.getByText('檢查公式中…')).toBeVisible();
  expect(canSave()).toBe(false);
  await passTime(500);
  await expect.element(page.getByText('結果：數字')).toBeVisible();
  await expect.element(page.getByText(/^預覽（/)).toBeVisible();
  expect(canSave()).toBe(true);
  // One request for the whole session: the texts in between, such as `pr` and `prop("")`, were not
  // sent to the site.
  await expect.poll(() => site.askedFor(formulaEndpoints.check)).toHaveLength(1);
  await expectAccessible();
});

test('a wrong formula is marked, and prevents saving even if its card is folded', async () => {
  const { editor, canSave, card } = await openFormula({ field: '會員價' });
  // An unchanged saved formula does not hold back saving, and its check line stays empty, so no 結果
  // is found.
  expect([canSave(), page.getByText(/^結果/).query()]).toEqual([true, null]);
  editor.focus();
  await userEvent.keyboard('{Control>}{End}{/Control} + prop("沒有這欄');
  await passTime(500);
  await expect.element(page.getByText(/第 1 行第 \d+ 個字：/)).toBeVisible();
  expect(marked()).toContain('沒有這欄');
  await card.getByRole('button', { name: '收合設定' }).click();
  // Folding takes the text box away, but the wrong formula must go on holding back the list.
  await expect.element(card.getByRole('textbox', { name: '公式' })).not.toBeInTheDocument();
  expect(canSave()).toBe(false);

  await card.getByRole('button', { name: '還原設定' }).click();
  await expect.poll(canSave).toBe(true);
  expect(marked()).toBeUndefined();
});

test('a check that failed offline is repeated once the device is online', async () => {
  const { editor, canSave } = await openFormula();
  editor.focus();
  // The device goes offline before the typing, so the first check fails. Nothing is typed after it
  // is online again, so the result can only come from a repeated check.
  setOnline(false);
  await userEvent.keyboard('1 + 1');
  await passTime(500);
  await expect.element(page.getByText(/^現在無法檢查公式/)).toBeVisible();
  expect(canSave()).toBe(false);
  setOnline(true);
  await expect.element(page.getByText('結果：數字')).toBeVisible();
  expect(canSave()).toBe(true);
});

test('pressing a list item inserts it at the caret, and the arrow keys move through all groups', async () => {
  const { editor, written, card } = await openFormula();
  const item = (name: string | RegExp) => card.getByRole('button', { name });
  editor.focus();
  await item(/^round$/).click();
  await expect.poll(written).toBe('round(|)');
  // The first press left the caret between the parentheses, so this field lands inside `round()`.
  await item(/^定價/).click();
  await expect.poll(written).toBe('round(prop("定價")|)');
  // Selects the whole formula. `write` replaces the selection, so the next inserted item takes the
  // place of everything.
  await userEvent.keyboard('{Control>}a{/Control}');

  const search = card.getByRole('textbox', { name: '搜尋欄位和函式' });
  // The word matches a field of the linked table. 出版社, the field that leads there, stays listed
  // above it.
  await search.fill('聯絡人');
  await expect.element(item(/^出版社/)).toBeVisible();
  // Tab reaches the first item. ArrowUp has nothing above it, so the focus must stay where it is.
  await userEvent.keyboard('{Tab}{ArrowUp}');
  await expect.element(item(/^出版社/)).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(written).toBe('map(prop("出版社"), current.prop("聯絡人"))|');
  expect(editor.hasFocus).toBe(true);
  await passTime(500);
  await expect.element(page.getByText(/^結果：/)).toBeVisible();

  // Full-width capitals must find `round` as well. With no field left in the list, the tab stop
  // moves to the first function, and focusing that function shows its help with the example.
  await search.fill('ＲＯＵＮＤ');
  await userEvent.keyboard('{Tab}');
  await expect.element(item(/^round$/)).toHaveFocus();
  await expect.element(page.getByText(/^例如/)).toBeVisible();
});

test('in a narrow card the lists are folded', async () => {
  const { card } = await openFormula({ width: 420 });
  const search = card.getByRole('textbox', { name: '搜尋欄位和函式' });
  // The search box is still rendered but hidden by CSS, and role locators skip hidden elements, so
  // it counts as absent. At the default width of 720 the other tests use it without unfolding
  // anything.
  await expect.element(search).not.toBeInTheDocument();
  await card.getByRole('button', { name: '欄位和函式' }).click();
  await expect.element(search).toBeVisible();
});

test('a field is found while its name is typed with an input method', async () => {
  const { editor, written } = await openFormula();
  editor.focus();
  await userEvent.keyboard('prop("');
  await expect.element(option('標題')).toBeVisible();
  await compose('ㄅㄧㄠ');
  await endComposing('標');
  // The finished character 標 must narrow the list: 作者 drops out and 標籤 stays.
  await expect.element(option('作者')).not.toBeInTheDocument();
  await expect.element(option('標籤')).toBeVisible();
  // For a moment after the completion list has changed, the editor ignores keys for it, so the item is clicked.
  await option('標籤').click();
  await expect.poll(written).toBe('prop("標籤")|');
});
