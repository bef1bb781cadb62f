/*
 * Tests the parts of the dialog in a real browser, without a site behind them. openView draws
 * RowModalView in a small host that holds the title and writes each callback into `told`, so a
 * test can compare what was reported and in what order. The tests cover the placement of the
 * fields, composed input, focus, the number of renders, access and required marks. The save hint
 * and the toolbar are drawn alone and run through tables of cases.
 */
import type { CustomDataRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import type { RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';
import { customTableFieldShape } from '@velmora/core/custom-table/field/custom-table-field';
import type { RowLayoutEntry } from '@velmora/core/custom-table/field-layout/row-layout';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import * as v from 'valibot';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { RowModalActions, type RowModalActionsProps } from './row-modal-actions';
import { RowModalSaveHint, type RowModalSaveHintProps } from './row-modal-save-hint';
import { RowModalView, type RowModalViewProps } from './row-modal-view';

/**
 * The field goes through the real schema, so it also gets what the schema adds. The settings are
 * left out entirely unless they are given.
 */
const card = (id: number, name: string, settings?: { required: true }): RowLayoutEntry => ({
  kind: 'field',
  field: v.parse(customTableFieldShape, { id, name, type: 'phone' }),
  width: 'third',
  ...(settings && { settings }),
});
/**
 * The body stands between the two fields, so one field falls above it and the other below.
 */
const LAYOUT: RowLayoutEntry[] = [
  { kind: 'title', name: '書名' },
  card(1, '電話'),
  { kind: 'body' },
  card(2, '傳真'),
];

async function openView(props: Partial<RowModalViewProps> = {}) {
  // Titles are stored as plain text, field changes as pairs of id and value, and a close as the
  // word 'close'.
  const told: unknown[] = [];
  function Host() {
    const [title, setTitle] = useState('潮間帶');
    return (
      <RowModalView
        title={title}
        layout={LAYOUT}
        onClose={() => told.push('close')}
        onTitleChange={(next) => {
          told.push(next);
          // The title must go back into the view, because the next keystroke builds on it.
          setTitle(next);
        }}
        onFieldChange={(id, value) => told.push([id, value])}
        renderBody={(hasFieldsBelow) => <p>{hasFieldsBelow ? '內容，下面還有欄位' : '內容'}</p>}
        {...props}
      />
    );
  }
  await render(<Host />);
  const card = page.getByRole('dialog');
  // The dialog takes the focus when it opens. Waiting for that keeps it from taking the focus away
  // from a box that a test has clicked.
  await expect.element(card).toHaveFocus();
  return { told, card };
}

/**
 * Reads the names of the fields in one group, in the order of the page. A group that is not drawn
 * gives an empty list.
 */
const namesIn = (run: string) =>
  page
    .getByTestId(`row-fields-${run}`)
    .elements()
    .flatMap((grid) => [...grid.querySelectorAll('[data-tip]')].map((name) => name.textContent));

test('the fields are above and below the body, and composed text reaches the title once', async () => {
  const { told, card } = await openView();
  expect([namesIn('above'), namesIn('below'), namesIn('only')]).toEqual([['電話'], ['傳真'], []]);
  await expect.element(page.getByText('內容，下面還有欄位')).toBeVisible();

  await page.getByRole('textbox', { name: '書名' }).click();
  await userEvent.keyboard('{End}');
  await compose('ㄕ');
  await compose('ㄕㄨ');
  // Neither of the two unfinished compositions may be reported.
  expect(told).toEqual([]);
  await endComposing('書');
  // The finished character comes as one change on top of the old title: 潮間帶 becomes 潮間帶書.
  expect(told).toEqual(['潮間帶書']);
  await userEvent.keyboard('1');
  expect(told).toEqual(['潮間帶書', '潮間帶書1']);

  await page.getByRole('textbox', { name: '電話' }).click();
  await userEvent.keyboard('110{Tab}');
  expect(told.at(-1)).toEqual([1, '110']);

  // Tab stays within the dialog, and only the × button closes it.
  await userEvent.keyboard('{Tab}{Tab}');
  expect((await card.findElement()).contains(document.activeElement)).toBe(true);
  await userEvent.click(document.body, { position: { x: 3, y: 300 } });
  expect(told).not.toContain('close');
  await page.getByRole('button', { name: '關閉' }).click();
  expect(told.at(-1)).toBe('close');
});

test('typing in the title renders no field again, and a changed value renders only its own field', async () => {
  const draws = { 電話: 0, 傳真: 0 };
  const counted = (id: number, name: keyof typeof draws): RowLayoutEntry => {
    const entry = card(id, name);
    if (entry.kind !== 'field') return entry;
    // Counts renders by counting reads of the field's name, since a cell reads it whenever it is
    // drawn. The getter is put on a copy of the field.
    const field = Object.defineProperty({ ...entry.field }, 'name', {
      enumerable: true,
      get: () => (draws[name]++, name),
    });
    // The field object is passed on as it is. Spreading it would read the getter once and leave a
    // plain name that counts nothing.
    return { ...entry, field };
  };
  // The layout is made outside Host, so its objects stay the same from one render to the next.
  const layout = [{ kind: 'title' } as const, counted(1, '電話'), counted(2, '傳真')];
  let change = (_values: FieldValues) => {};
  function Host() {
    const [title, setTitle] = useState('');
    const [values, setValues] = useState<FieldValues>({ 1: '110' });
    // This lets the test change the values from outside the component.
    change = setValues;
    return (
      <RowModalView
        title={title}
        values={values}
        layout={layout}
        onTitleChange={setTitle}
        onClose={() => {}}
      />
    );
  }
  await render(<Host />);
  await page.getByRole('textbox', { name: '標題' }).click();
  // A copy is needed, because the counters in `draws` go on changing.
  const before = { ...draws };
  await userEvent.keyboard('abc');
  expect(draws).toEqual(before);
  change({ 1: '119' });
  await expect.element(page.getByRole('textbox', { name: '電話' })).toHaveValue('119');
  // The untouched field must have exactly its old count. The changed one need only have a higher
  // count, because one render may read the name more than once.
  expect([draws['傳真'], draws['電話'] > before['電話']]).toEqual([before['傳真'], true]);
});

test('what the person may not change is read-only', async () => {
  await openView({
    fieldAccess: { title: 'view', 'field:1': 'edit', 'field:2': 'view' },
    flagged: ['title'],
  });
  const heading = page.getByRole('heading', { name: '潮間帶' });
  // The title is in `flagged`, but a person who cannot change it gets a plain heading without the
  // mark.
  await expect.element(heading).not.toHaveAttribute('data-required-flagged');
  // The only text box left is that of 電話. The title is a heading, 傳真 is for viewing only, and the
  // body here is a paragraph.
  await expect.element(page.getByRole('textbox')).toHaveLength(1);
});

test('without a body all fields are in one group, and without a title the × button is still at the end', async () => {
  const { card } = await openView({ layout: [plain(1), plain(2)] });
  expect(namesIn('only')).toEqual(['欄位 1', '欄位 2']);
  await expect.element(page.getByTestId('row-body')).not.toBeInTheDocument();
  const { right } = (await card.findElement()).getBoundingClientRect();
  const close = (await page.getByRole('button', { name: '關閉' }).findElement()).getBoundingClientRect();
  // The × button must be within 24 pixels of the card's right edge. Without a title, an empty box
  // that grows takes its place in the header.
  expect(right - close.right).toBeLessThan(24);
});
/**
 * This is declared after the test that uses it, which works because the test's function runs only
 * once the module has been read.
 */
const plain = (id: number) => card(id, `欄位 ${id}`);

test('the given empty required cards are marked in red', async () => {
  const { card: box } = await openView({
    layout: [{ kind: 'title' }, card(1, '電話', { required: true }), { kind: 'body' }],
    flagged: ['title', 'field:1', 'content'],
  });
  const tokens = [...(await box.findElement()).querySelectorAll<HTMLElement>('[data-required-flagged]')].map(
    ({ dataset }) => dataset['requiredFlagged'],
  );
  // All three kinds of card carry the mark, in the order of the page.
  expect(tokens).toEqual(['title', 'field:1', 'content']);
  await expect.element(page.getByRole('img', { name: '必填' })).toBeVisible();
});

test('the hint shows only the most important message', async () => {
  const hold = '還有必填的欄位沒有填，填好才會儲存';
  // Each case has the props, the expected words and whether the line is red. A failed read of the
  // body replaces 'saved' but not 'error', and the hint about required cards goes before both.
  const cases: [RowModalSaveHintProps, string, boolean][] = [
    [{ state: 'idle' }, '', false],
    [{ state: 'saved' }, '已儲存', false],
    [{ state: 'saved', bodySaveFailed: true }, '儲存失敗，會再試一次', true],
    [{ state: 'saved', bodyReadFailed: true }, '內容讀取失敗，會再試一次', true],
    [{ state: 'error', bodyReadFailed: true }, '儲存失敗，會再試一次', true],
    [{ state: 'error', signInEnded: true }, '登入已經結束，剛才的修改沒有存起來。', true],
    [{ state: 'error', bodyReadFailed: true, holdHint: hold }, hold, true],
  ];
  const screen = await render(<p />);
  for (const [props, words, isRed] of cases) {
    await screen.rerender(<RowModalSaveHint {...props} />);
    const hint = screen.getByTestId('row-save-hint');
    await expect.element(hint).toHaveTextContent(words);
    expect((await hint.findElement()).classList.contains('text-danger-ink')).toBe(isRed);
  }
});

test('the toolbar has the buttons that the row, the permissions and the host allow', async () => {
  // A draft row is given an id and the right to be trashed, so it stands for a stored row.
  const row: CustomDataRow = {
    ...makeDraftRow('books', { id: 'lin', name: null }),
    id: 'r1',
    can_trash: true,
  };
  const press = () => {};
  const all = {
    onChangeTable: press,
    onConvert: press,
    onTogglePin: press,
    onArchive: press,
    onUnarchive: press,
    onShare: press,
    onHistory: press,
    onTrash: press,
  };
  const props = { row, isDraft: false, mayEdit: true, changeTableLabel: '更換資料表（目前在「書籍」）' };
  // The row is neither pinned nor archived, so unpin and unarchive are missing even with their
  // callbacks. Without the right to edit, share and history remain. A draft has no buttons at all.
  const cases: [Partial<RowModalActionsProps>, RowToolBarStep[]][] = [
    [all, ['change-table', 'convert', 'pin', 'archive', 'share', 'history', 'trash']],
    [{ ...all, onTrash: undefined, mayEdit: false }, ['share', 'history']],
    [{ ...all, only: ['history'] }, ['history']],
    [{ ...all, isDraft: true }, []],
  ];
  const screen = await render(<p />);
  for (const [more, steps] of cases) {
    await screen.rerender(<RowModalActions {...props} {...more} />);
    const drawn = [...screen.container.querySelectorAll('button')].map(({ dataset }) => dataset['test']);
    // The lists are compared in order, so this also checks the order of the buttons.
    expect(drawn).toEqual(steps.map((step) => `row-step-${step}`));
  }

  await screen.rerender(<RowModalActions {...props} {...all} busy={{ changeTable: true }} />);
  await expect.element(screen.getByRole('button', { name: props.changeTableLabel })).toBeDisabled();
  // Only the busy step is disabled, and its neighbour can still be pressed.
  await expect.element(screen.getByRole('button', { name: '轉為文件' })).toBeEnabled();
});
