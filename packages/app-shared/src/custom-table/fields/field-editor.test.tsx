/*
 * Runs the field editor in a browser with a real store and checks both the page and the stored
 * state. Tests open the editor with `openEditor` and then reach the controls through their card. A
 * card is found by its current name, so after a rename a test must go on with the new name. Checks
 * that depend on a later render are polled.
 */
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { createFieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { Page } from '@velmora/test-kit/examples/field-inputs';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FieldEditor } from './field-editor';

/**
 * `barcode` is not a known type, so the card of 條碼 is locked even in an editor that may be
 * changed.
 */
const FIELDS = [
  { name: '作者', type: 'string' },
  { name: '書區', type: 'select', options: [{ id: 'a', name: '海洋' }] },
  { name: '條碼', type: 'barcode' },
];

/**
 * `above` is how many of the fields stand above 內容. The default of 1 gives 標題, 作者, 內容, 書區, 條碼.
 */
async function openEditor({ readonly = false, fields = FIELDS, above = 1 } = {}) {
  const store = createFieldListStore();
  const table = {
    id: 'books',
    name: '書籍',
    fields: fields.map((field, at) => ({ id: at + 1, ...field })),
    fields_above_content: above,
  };
  // Parsing stops the test at once if the table does not fit the schema. The store is filled
  // before the render, so the cards are there from the start.
  store.getState().load(v.parse(customTableShape, table));
  await render(
    <Page>
      <FieldEditor store={store} readonly={readonly} />
    </Page>,
  );
  return store;
}

/**
 * Without `exact`, 作者 would also match a card named 作者們.
 */
const card = (name: string) => page.getByRole('group', { name, exact: true });
const nameOf = (name: string) => card(name).getByRole('textbox', { name: '欄位名稱' });
const button = (name: string, words: string) => card(name).getByRole('button', { name: words });
const cards = () => [...document.querySelectorAll('[data-test=field-card]')];
/**
 * Reads the page once, in the order of the cards. Pass the function itself to `expect.poll`, so
 * that it is read again.
 */
const names = () => cards().map((each) => each.getAttribute('aria-label'));
const add = page.getByRole('button', { name: '新增欄位' });

/**
 * `down` is the height within the target card, from 0 at its top to 1 at its bottom. The card is
 * still held on return, so a test can look at the mark first and must then call `release`.
 */
async function drag(from: string, to: string, down: number) {
  const grip = await card(from).getByRole('img', { name: '拖曳來排序' }).findElement();
  const held = await pickUp(grip);
  // The browser reports a drag over a card only when the pointer moves.
  await held.moveTo(card(to));
  await held.moveTo(card(to), down);
  return held;
}

async function pickType(name: string, type: string) {
  await card(name).getByRole('combobox', { name: '資料型態' }).click();
  await page.getByRole('option', { name: type, exact: true }).click();
}

test('a new field is added below 標題 and can be named at once, even with an input method', async () => {
  const store = await openEditor();
  await add.click();
  // Nothing is clicked before typing, so this fails unless the name of the new card has the focus.
  await userEvent.keyboard('Price');
  await add.click();
  await compose('ㄉㄧㄥˋ');
  await endComposing('定價');
  await userEvent.keyboard(' NT');
  await expect.poll(names).toEqual(['標題', '定價 NT', 'Price', '作者', '內容', '書區', '條碼']);
  await expect.element(nameOf('定價 NT')).toHaveFocus();
  // Both new fields were added above 內容, so 1 becomes 3.
  expect(store.getState().fieldsAboveContent).toBe(3);
});

test('an empty name is a mistake only after the person has left it', async () => {
  await openEditor();
  await add.click();
  // This name stands in for an empty one, so the locator finds the card only until a real name is
  // typed.
  const box = nameOf('（未命名欄位）');
  await expect.element(box).toHaveFocus();
  await expect.element(box).not.toHaveAttribute('aria-invalid');
  await userEvent.tab();
  await expect.element(box).toHaveAttribute('aria-invalid', 'true');
  await box.click();
  // A space does not count as a name, because the input trims it before the check.
  await userEvent.keyboard(' ');
  await expect.element(box).toHaveAttribute('aria-invalid', 'true');
  await userEvent.keyboard('頁數');
  await expect.element(nameOf('頁數')).not.toHaveAttribute('aria-invalid');
  await expectAccessible();
});

test('cards are sorted by dragging their grips, and 標題 stays first', async () => {
  const store = await openEditor();
  const toTitle = await drag('書區', '標題', 0.1);
  // 標題 must stay first, so the mark is below it.
  await expect.poll(() => card('作者').element().querySelector('[data-side=top]')).not.toBeNull();
  await toTitle.release();
  await expect.poll(names).toEqual(['標題', '書區', '作者', '內容', '條碼']);
  // 書區 came from below 內容 to above it, so the count rises from 1 to 2.
  expect(store.getState().fieldsAboveContent).toBe(2);

  const toEnd = await drag('內容', '條碼', 0.9);
  await expect.poll(() => card('條碼').element().querySelector('[data-side=bottom]')).not.toBeNull();
  await toEnd.release();
  await expect.poll(names).toEqual(['標題', '書區', '作者', '條碼', '內容']);
  // 標題 is locked as a built-in field, 條碼 because of its unknown type.
  for (const locked of ['標題', '條碼'])
    await expect
      .element(card(locked).getByRole('img', { name: '拖曳來排序' }))
      .toHaveAttribute('draggable', 'false');
});

test('a change that deletes values unfolds its card, and 還原設定 restores the field at its new position', async () => {
  await openEditor();
  // The button is named after what it will do, so an open card has 收合設定. `isOpen` is the state in
  // which the card is expected.
  const fold = (name: string, isOpen: boolean) => button(name, isOpen ? '收合設定' : '展開設定');
  await (await drag('作者', '書區', 0.9)).release();
  // A new position alone is nothing to restore.
  await expect.element(button('作者', '還原設定')).toBeDisabled();

  await pickType('作者', '數字');
  // Closing the card by hand shows that the next change of type unfolds it again.
  await fold('作者', true).click();
  await pickType('作者', '關聯');
  await expect.element(fold('作者', false)).toBeVisible();
  await card('作者').getByText('啟用').click();
  await nameOf('作者').fill('譯者');
  await button('譯者', '還原設定').click();

  // The name is back, but 作者 is still behind 書區, where it was dragged.
  await expect.poll(names).toEqual(['標題', '內容', '書區', '作者', '條碼']);
  await expect.element(card('作者').getByRole('combobox')).toHaveTextContent('文字');
  await expect.element(button('作者', '啟用')).toHaveAttribute('aria-pressed', 'true');
  // The button is disabled now, so the card has the focus.
  await expect.element(card('作者')).toHaveFocus();
});

test('removing a card moves the focus to the next one, and 內容 stays after the same field', async () => {
  const store = await openEditor({ above: 2 });
  await button('作者', '移除欄位').click();
  await expect.poll(names).toEqual(['標題', '書區', '內容', '條碼']);
  await expect.element(card('書區')).toHaveFocus();
  // With 作者 gone, only 書區 is left above 內容. If the count stayed at 2, 內容 would slip below 條碼.
  expect(store.getState().fieldsAboveContent).toBe(1);
});

test('標題 and 內容 can be renamed and disabled, and have their default name if it is empty', async () => {
  const store = await openEditor();
  await expect.element(nameOf('內容')).toHaveAttribute('placeholder', '內容');
  await expect.element(button('內容', '移除欄位')).toBeDisabled();
  await nameOf('內容').click();
  await userEvent.keyboard('簡介');
  await button('簡介', '啟用').click();
  expect(store.getState()).toMatchObject({
    builtinLabels: { content: '簡介' },
    builtinHidden: { content: true },
  });
  await button('簡介', '還原設定').click();
  // Restoring empties the stored label, and the card is found as 內容 again because an empty label
  // falls back to the default name.
  await expect.element(nameOf('內容')).toHaveValue('');
});

test('a person who may not edit can still unfold every card', async () => {
  await openEditor({ readonly: true });
  await expect.element(add).toBeDisabled();
  const live = () =>
    cards()
      .flatMap((each) => [...each.querySelectorAll('input, button')])
      .filter((each) => !each.matches(':disabled'));
  // One entry per card leaves no room for any other enabled input or button. The grips are
  // neither, so they are checked separately below.
  expect(live().map((each) => each.getAttribute('aria-label'))).toEqual(cards().map(() => '展開設定'));
  expect(document.querySelector('[draggable=true]')).toBeNull();
  for (const each of names()) await button(each!, '展開設定').click();
  await expect.element(page.getByRole('button', { name: '收合設定' })).toHaveLength(cards().length);
});

test('a person who may not edit can see all choices of a long list', async () => {
  const options = Array.from({ length: 150 }, (_, at) => ({ id: `${at}`, name: `書區 ${at}` }));
  await openEditor({ readonly: true, fields: [{ name: '書區', type: 'select', options }] });
  await button('書區', '展開設定').click();
  const shown = () => page.getByRole('list', { name: '選項' }).getByRole('listitem').elements().length;
  // The button offers 50 more, so 100 of the 150 choices are listed at first.
  expect(shown()).toBeLessThan(150);
  await page.getByRole('button', { name: '另有 50 個' }).click();
  await expect.poll(shown).toBe(150);
});

test('dragging a choice within its own list moves no card', async () => {
  const options = ['海洋', '童書'].map((name) => ({ id: name, name }));
  const store = await openEditor({
    fields: [{ name: '書區', type: 'select', options }, ...FIELDS.slice(0, 1)],
  });
  await button('書區', '展開設定').click();
  // Limited to the body of the card, which leaves out the grip of the card itself. It is read anew
  // for each drag, since elements may have changed after a render.
  const grips = async () => [
    ...(await card('書區').findElement()).querySelectorAll('[data-test=card-body] [draggable=true]'),
  ];
  const before = names();
  const choices = () => Object.values(store.getState().drafts)[0]!.options!.map(({ name }) => name);

  const away = await pickUp((await grips())[0]!);
  for (const down of [0.5, 0.9]) await away.moveTo(card('作者'), down);
  // The `>` matches a mark on a card itself, not one between the choices inside it.
  expect(document.querySelector('[data-test=field-card] > [data-test=drop-marker]')).toBeNull();
  await away.release();
  const within = await pickUp((await grips())[0]!);
  for (const down of [0.5, 0.9]) await within.moveTo((await grips())[1]!, down);
  await within.release();
  await expect.poll(choices).toEqual(['童書', '海洋']);
  expect(names()).toEqual(before);
});

test('typing one name renders no other card', async () => {
  const store = await openEditor();
  const draws = { 作者: 0, 書區: 0 };
  for (const [at, name] of (['作者', '書區'] as const).entries()) {
    const key = store.getState().order[at]!;
    // Rendering a card reads `is_hidden`, so a getter that counts its reads shows whether the card
    // was rendered.
    const draft = Object.defineProperty({ ...store.getState().drafts[key]! }, 'is_hidden', {
      enumerable: true,
      get: () => (draws[name]++, false),
    });
    store.setState(({ drafts }) => ({ drafts: { ...drafts, [key]: draft } }));
  }
  // Both cards must have rendered with their counting drafts first. Otherwise a late render would
  // look like one caused by typing.
  await expect.poll(() => Math.min(...Object.values(draws))).toBeGreaterThan(0);
  const before = draws['書區'];
  await nameOf('作者').click();
  await userEvent.keyboard('{End}們');
  await expect.element(nameOf('作者們')).toHaveFocus();
  expect(draws['書區']).toBe(before);
});

test('cards far below the view are not painted, but screen readers and Tab reach them', async () => {
  await openEditor({
    fields: Array.from({ length: 80 }, (_, at) => ({ name: `第 ${at + 1} 欄`, type: 'string' })),
  });
  const last = nameOf('第 80 欄');
  // With this option, the check also returns false for content that the browser skips because of
  // `content-visibility: auto`.
  const isPainted = () => last.element().checkVisibility({ contentVisibilityAuto: true });
  await expect.poll(isPainted).toBe(false);
  expect(await last.findElement()).toHaveValue('第 80 欄');

  // Without `preventScroll`, this focus could itself scroll the last card near the view, and Tab
  // would prove nothing.
  ((await button('第 79 欄', '展開設定').findElement()) as HTMLElement).focus({ preventScroll: true });
  await userEvent.keyboard('{Tab}');
  await expect.element(last).toHaveFocus();
  await expect.poll(isPainted).toBe(true);
  await expect.element(last).toBeInViewport();
});
