/*
 * Renders the settings of fields in a browser and works them with mouse, keyboard and input
 * method. `open` loads fields into a store made for that test, `draw` renders cards with the table
 * catalog and the current table around them, and the checks compare what the page shows with the
 * drafts in the store. Since a draft is replaced when it changes, the tests read it again after
 * each action instead of keeping it. The drag test renders the whole field editor, because it
 * needs two cards that could themselves be moved.
 */
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { tableCatalogOf } from '@velmora/core/custom-table/table/table-catalog';
import {
  createFieldListStore,
  type FieldListStore,
} from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { useFieldDraft, useFieldWarning } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { TableCatalogContext } from '@velmora/hooks/custom-table/use-table-list';
import { Page } from '@velmora/test-kit/examples/field-inputs';
import { compose, endComposing, pressEnterInComposition } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FieldEditor } from '../field-editor';
import { FieldSettingsDrawer } from './field-settings-drawer';
import { ThisTableContext } from './this-table-context';

/**
 * The real shape parses the table, so a test table that doesn't fit it throws here and not later
 * inside a card.
 */
const table = (id: string, name: string, fields: object[], rest = {}) =>
  v.parse(customTableShape, { id, name, fields, is_mine: true, ...rest });

/**
 * 作者 can have its fields edited and 進貨單 says nothing about it. The test of the paired field relies
 * on this difference, and on the id 91, which a 彙總 field stores as `field:91`.
 */
const CATALOG = tableCatalogOf({
  loaded: true,
  projects: [],
  tables: [
    table('authors', '作者', [{ id: 91, name: '稿費', type: 'number' }], { can_edit_fields: true }),
    table('orders', '進貨單', []),
  ],
});

const OPTIONS = [
  { id: 'a', name: '海洋' },
  { id: 'b', name: '地方誌' },
  { id: 'c', name: '童書' },
];

/**
 * Ids count from 1 in the order of the arguments, so a field can refer to another by its position.
 * The field is spread last, so an id or name of its own wins over the generated one.
 */
function open(...fields: object[]) {
  const store = createFieldListStore();
  const named = fields.map((field, at) => ({ id: at + 1, name: `欄位${at + 1}`, ...field }));
  store.getState().load(table('books', '書', named));
  return {
    store,
    keys: store.getState().order,
    // This is a function because it must look up the state at the time of the check.
    draft: (at = 0) => store.getState().drafts[store.getState().order[at]!]!,
  };
}

/**
 * Subscribes to the draft and its warning, so that a change in the store renders the drawer again.
 * Without a draft for the key it renders nothing.
 */
function Card({
  store,
  fieldKey,
  readonly = false,
}: {
  store: FieldListStore;
  fieldKey: string;
  readonly?: boolean;
}) {
  const draft = useFieldDraft(store, fieldKey);
  const warning = useFieldWarning(store, fieldKey, draft);
  return draft && <FieldSettingsDrawer {...{ store, fieldKey, draft, warning, readonly }} />;
}

/**
 * `readName` is a function so that a test can change the table's name after rendering.
 */
const draw = (children: React.ReactNode, readName = () => '書') =>
  render(
    <Page>
      <TableCatalogContext value={CATALOG}>
        <ThisTableContext value={{ id: 'books', readName }}>{children}</ThisTableContext>
      </TableCatalogContext>
    </Page>,
  );

/**
 * The list is searched in the whole page, and the exact name keeps a choice from matching a longer
 * one that contains it.
 */
async function pick(control: Locator, choice: string) {
  await control.click();
  await page.getByRole('option', { name: choice, exact: true }).click();
}
const select = (name: string) => page.getByRole('combobox', { name });
const box = (name: string) => page.getByRole('textbox', { name });

test('choices can be typed with an input method, and a duplicate name changes nothing', async () => {
  const { store, keys, draft } = open({ type: 'select', options: OPTIONS });
  await draw(<Card store={store} fieldKey={keys[0]!} />);
  const names = () => draft().options?.map(({ name }) => name);

  await box('新增選項').click();
  await compose('ㄕㄧ');
  // This Enter belongs to the input method: it confirms the composed text and must not add a
  // choice, so there are still three.
  await pressEnterInComposition();
  expect(names()).toHaveLength(3);
  await endComposing('詩集');
  await userEvent.keyboard('{Enter}');
  expect(names()).toEqual(['海洋', '地方誌', '童書', '詩集']);
  await expect.element(box('新增選項')).toHaveValue('');
  await userEvent.keyboard('漫畫');
  await page.getByRole('button', { name: '新增選項' }).click();
  // Nothing is clicked first, so this also checks that the button gave the focus back to the
  // input. With its space ignored, the name equals the existing 詩集: the count stays at 3 + 2 = 5
  // and the text remains for correction.
  await userEvent.keyboard(' 詩集{Enter}');
  expect(names()).toHaveLength(5);
  await expect.element(box('新增選項')).toHaveValue(' 詩集');

  // The typed text is kept in the store, so it outlasts a change to another type and back.
  store.getState().retype(keys[0]!, 'string');
  store.getState().retype(keys[0]!, 'select');
  await expect.element(box('新增選項')).toHaveValue(' 詩集');
});

test('of thousands of choices, only the first and those that are added are rendered', async () => {
  const options = Array.from({ length: 3000 }, (_, at) => ({ id: `o${at}`, name: `品項 ${at}` }));
  const { store, keys, draft } = open({ type: 'select', options });
  await draw(<Card store={store} fieldKey={keys[0]!} />);
  const rows = page.getByTestId('field-option');
  await expect.element(rows).toHaveLength(100);
  await box('新增選項').click();
  await userEvent.keyboard('新的品項{Enter}');
  // The new choice is at index 3000, far beyond the first 100, but is shown because it wasn't
  // there when the card was first rendered.
  await expect.element(rows.last().getByRole('textbox')).toHaveValue('新的品項');
  expect(draft().options).toHaveLength(3001);
  // 3001 choices minus the 101 shown leaves 2900. Another 100 are then drawn, which makes 200 and
  // the added one.
  await page.getByRole('button', { name: '另有 2900 個' }).click();
  await expect.poll(() => rows.elements().length).toBe(201);
});

test('a choice is renamed when its input is left, and keeps its old name if the new one is a duplicate', async () => {
  const { store, keys, draft } = open({ type: 'select', options: OPTIONS });
  await draw(<Card store={store} fieldKey={keys[0]!} />);
  const first = page.getByRole('listitem').first().getByRole('textbox');
  await first.tripleClick();
  await userEvent.keyboard('童書');
  // Typing alone doesn't reach the draft. Leaving the input does, and there 童書 is refused because
  // the third choice has it.
  expect(draft().options![0]!.name).toBe('海洋');
  await userEvent.tab();
  await expect.element(first).toHaveValue('海洋');

  await first.tripleClick();
  await compose('ㄏ');
  await pressEnterInComposition();
  await endComposing('河流');
  // The second Enter comes after the composition and saves the name without its trailing space.
  // The id stays `a`.
  await userEvent.keyboard(' {Enter}');
  await expect.element(first).toHaveValue('河流');
  expect(draft().options![0]).toEqual({ id: 'a', name: '河流' });

  await page.getByRole('button', { name: '移除選項「地方誌」' }).click();
  await expect.element(page.getByText('選了這個選項的資料會被清除。')).toBeVisible();
  // The pressed button disappears with its choice, so the focus has to go somewhere useful.
  await expect.element(box('新增選項')).toHaveFocus();
});

test('a colour can be picked and removed, and Escape closes only the colour menu', async () => {
  const close = vi.fn();
  const { store, keys, draft } = open({ type: 'select', options: OPTIONS });
  // The dialog is here to receive an Escape that the colour menu fails to keep to itself.
  await draw(
    <ModalShell title="編輯資料表" onClose={close}>
      <Card store={store} fieldKey={keys[0]!} />
    </ModalShell>,
  );
  const opener = page.getByRole('button', { name: '選項「海洋」的顏色' });
  const swatch = (name: string) => page.getByRole('button', { name, exact: true });
  await opener.click();
  await expect.element(swatch('無')).toHaveAttribute('aria-pressed', 'true');
  await swatch('藍色').click();
  // Colours are stored by the id of the choice, and 無 takes the entry out again.
  expect(draft().option_colors).toEqual({ a: 'blue' });
  await expect.element(swatch('藍色')).not.toBeInTheDocument();

  await opener.click();
  await userEvent.keyboard('{Escape}');
  await expect.element(swatch('藍色')).not.toBeInTheDocument();
  expect(close).not.toHaveBeenCalled();
  await opener.click();
  await swatch('無').click();
  expect(draft().option_colors).toEqual({});
});

test('a choice can be dragged within its list, and never moves the cards around it', async () => {
  const { store, keys, draft } = open(
    { type: 'select', options: OPTIONS },
    { type: 'select', options: [{ id: 'x', name: '其他' }] },
  );
  // The rows of choices are in the unfolded part of a card.
  for (const key of keys) store.getState().setOpen(key, true);
  const screen = await draw(<FieldEditor store={store} />);
  // Counts the rows of both cards together: 0 to 2 are in the first card, and 3 is the row of the
  // second.
  const lines = () => [...screen.container.querySelectorAll('[data-test=field-option]')];
  const grip = (at: number) => lines()[at]!.querySelector('[draggable=true]')!;
  const ids = (at: number) =>
    draft(at)
      .options!.map(({ id }) => id)
      .join('');

  const held = await pickUp(grip(0));
  await held.moveTo(lines()[2]!, 0.9);
  // The marker shows that the list has accepted the position, so the release must wait for it.
  await expect.poll(() => lines()[2]!.querySelector('[data-test=drop-marker]')).not.toBeNull();
  await held.release();
  // The first choice lands after the third, so `abc` becomes `bca`.
  await expect.poll(() => ids(0)).toBe('bca');

  const other = await pickUp(grip(0));
  await other.moveTo(lines()[3]!, 0.9);
  await other.release();
  expect([ids(0), ids(1)]).toEqual(['bca', 'x']);
  // The same array, and not just an equal one, proves that the store didn't reorder the cards.
  expect(store.getState().order).toBe(keys);
});

test('a time range within one day has an earliest and a latest time, and the earliest is never after the latest', async () => {
  const { store, keys, draft } = open({ type: 'datetime' });
  await draw(<Card store={store} fieldKey={keys[0]!} />);
  // The limit to one day makes sense for a range, so it appears after 時間區段 is set to one.
  await expect.element(select('日期限定')).not.toBeInTheDocument();
  await pick(select('時間區段'), '開始和結束');
  await pick(select('日期限定'), '在同一天內');
  await expect.element(select('最早的分鐘')).toBeDisabled();
  await pick(select('最早的小時'), '09');
  await pick(select('最早的分鐘'), '30');
  // Just the hour is picked, but 09:00 would be before the earliest time of 09:30, so the latest
  // becomes 09:30 too.
  await pick(select('最晚的小時'), '09');
  expect({
    datetime_min_time: draft().datetime_min_time,
    datetime_max_time: draft().datetime_max_time,
  }).toEqual({ datetime_min_time: '09:30', datetime_max_time: '09:30' });
  await select('最晚的小時').click();
  await expect.element(page.getByRole('option', { name: '08' })).toHaveAttribute('aria-disabled', 'true');
  // The open list is closed first, so that the next press reaches the button.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: '清除' }).first().click();
  expect(draft().datetime_min_time).toBeNull();
  await expect.element(select('最早的分鐘')).toBeDisabled();
});

test('the labels of a switch have at most 20 characters, even with an input method', async () => {
  const { store, keys, draft } = open({ type: 'checkbox', checkbox_true_text: '是' });
  await draw(<Card store={store} fieldKey={keys[0]!} />);
  await pick(select('樣式'), '開關');
  await box('是的文字').click();
  // Moves the caret behind 是, so that the composed text is added after it.
  await userEvent.keyboard('{End}');
  await compose('長'.repeat(30));
  await endComposing('長'.repeat(30));
  // One character and 30 more would be 31, so 19 of the new ones fit.
  await expect.element(box('是的文字')).toHaveValue(`是${'長'.repeat(19)}`);
  expect(draft().checkbox_true_text).toBe(`是${'長'.repeat(19)}`);
});

test('a 關聯 field picks its table and its paired field, and a 彙總 field can use it before either is saved', async () => {
  // The fields are added here instead of loaded, so they have no saved id and the 彙總 field must
  // refer to the other by its client key.
  const { store } = open();
  const add = (type: CustomTableFieldType, name: string) => {
    const key = store.getState().add();
    store.getState().retype(key, type);
    store.getState().rename(key, name);
    return key;
  };
  const relation = add('relation', '作者');
  const rollup = add('rollup', '稿費');
  const drafts = () => store.getState().drafts;
  let tableName = '書';
  await draw(
    [relation, rollup].map((key) => <Card key={key} store={store} fieldKey={key} />),
    () => tableName,
  );

  await pick(select('目標資料表'), '進貨單');
  await expect.element(page.getByRole('button', { name: '在「進貨單」顯示' })).toBeDisabled();
  await expect.element(page.getByText('需要「進貨單」的「編輯資料欄位」權限')).toBeVisible();
  await pick(select('目標資料表'), '作者');
  await page.getByText('在「作者」顯示').click();
  await box('欄位名稱').tripleClick();
  await userEvent.keyboard('著作');
  expect(drafts()[relation]).toMatchObject({
    relation_table_id: 'authors',
    relation_pair: true,
    relation_pair_name: '著作',
  });

  // There is no field to choose from until a 關聯 field is picked.
  await expect.element(select('目標欄位')).toBeDisabled();
  await pick(select('關聯欄位'), '作者');
  await pick(select('目標欄位'), '稿費');
  await pick(select('計算方式'), '總和');
  expect(drafts()[rollup]).toMatchObject({
    rollup_relation_field_key: relation,
    rollup_read_field: 'field:91',
    rollup_calculation: 'sum',
  });
  await pick(select('目標資料表'), '這個資料表');
  // 稿費 belongs to 作者, so the choice can't stay once the 關聯 field links to another table.
  expect(drafts()[rollup]!.rollup_read_field).toBeNull();
  // The table is renamed in another tab of the dialog, which renders no card again.
  tableName = '書籍';
  // The label still has the old name, but the name for the paired field is read at the press and
  // is therefore the new one.
  await page.getByText('在「書」顯示').click();
  await expect.element(box('欄位名稱')).toHaveValue('書籍');
});

test('a person who may not edit can change nothing in any card', async () => {
  // The 4 in the last field is the id that `open` gives to the 關聯 field.
  const { store, keys } = open(
    { type: 'select', options: OPTIONS, option_colors: { a: 'blue' } },
    { type: 'datetime', datetime_mode: 'range', datetime_same_day: true, datetime_min_time: '09:00' },
    { type: 'checkbox', checkbox_style: 'toggle' },
    { type: 'relation', relation_table_id: 'authors' },
    { type: 'rollup', rollup_relation_field_id: 4 },
  );
  const before = store.getState().drafts;
  const { container } = await draw(
    keys.map((key) => <Card key={key} store={store} fieldKey={key} readonly />),
  );
  const controls = [...container.querySelectorAll<HTMLElement>('button, input')];
  // Without a minimum, the next check would also pass if no controls were rendered.
  expect(controls.length).toBeGreaterThan(20);
  expect(controls.filter((control) => !control.matches(':disabled'))).toEqual([]);
  expect(container.querySelector('[draggable=true]')).toBeNull();
  // The events are sent directly to the elements, to check that a disabled control doesn't open
  // its list on them either.
  for (const control of controls)
    control.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }));
  // Searches the whole document, as a list may be rendered outside the container.
  expect(document.querySelector('[role=listbox]')).toBeNull();
  expect(store.getState().drafts).toBe(before);
});

test('a card without settings says so, an unknown type asks for an update, and a change that deletes values shows a warning', async () => {
  const { store, keys } = open({ type: 'created_at' }, { type: 'signature' }, { type: 'string' });
  store.getState().retype(keys[2]!, 'created_at');
  const { container } = await draw(keys.map((key) => <Card key={key} store={store} fieldKey={key} />));
  // The texts of the three cards follow each other without a separator. The last card's new type
  // has no settings, but its warning takes the place of the message about that.
  expect(container.textContent).toBe(
    '沒有可變更的進階選項這個版本還不認得這種欄位，請更新程式後再設定這個欄位已填的資料會全部被清除。',
  );
});
