/*
 * Drives the searching field inputs in a browser with focus, keys and presses, because these
 * decide when a list opens and closes. `openField` puts one field of an example table into a
 * dialog and a focusable cell, and returns the reported values and opened rows together with the
 * app's own test handles. Steps in a test build on each other, since the input keeps its text,
 * chips and focus between them. The last test renders a field without the app and supplies the
 * rows through a context.
 */
import { customTableFieldShape } from '@velmora/core/custom-table/field/custom-table-field';
import { pickEndpoints } from '@velmora/core/custom-table/field-input/pick-endpoints';
import {
  useFieldTableCatalog,
  useTableList,
  useTableListReads,
} from '@velmora/hooks/custom-table/use-table-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { passTime } from '@velmora/test-kit/pass-time';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useEffect, useState } from 'react';
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
} from '../../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { FieldInput } from '../field-input';
import { RowSearchContext } from './pick-searches';
import { FieldRowIdContext, LinkedRowOpenerContext } from '../row-contexts';

const dialog = page.getByRole('dialog');
/**
 * The list is drawn in a portal outside the dialog, so it is looked up in the whole document by
 * the wrapper that Radix puts around a popup.
 */
const listed = () => [...document.querySelectorAll('[data-radix-popper-content-wrapper] li')];
const titles = () => listed().map(({ textContent }) => textContent);

/** Shows one field of an example table in a dialog, as a row's own dialog does, and in a cell that can be focused. */
async function openField(tableId: string, name: string, start: unknown = null) {
  const reported: unknown[] = [];
  const opened: string[] = [];
  function Screen() {
    const { ensureLoaded } = useTableListReads(useTableList());
    // `void` drops the returned value, because React would take anything that an effect returns
    // for its cleanup function.
    useEffect(() => void ensureLoaded(), [ensureLoaded]);
    const field = useFieldTableCatalog()
      .fieldsOf(tableId)
      ?.find((each) => each.name === name);
    const [value, setValue] = useState(start);
    const [isOpen, setIsOpen] = useState(true);
    // The field is missing until the table list has loaded, so the first renders can be empty.
    if (!field || !isOpen) return null;
    return (
      <ModalShell title="潮間帶" onClose={() => setIsOpen(false)}>
        <button>別處</button>
        <FieldRowIdContext value="event">
          <LinkedRowOpenerContext value={(id) => opened.push(id)}>
            <div tabIndex={-1} data-test="cell">
              <FieldInput
                field={field}
                value={value}
                onChange={(next) => {
                  // Notes the value and also passes it back, as a real parent does, so that the
                  // next step works on the changed value.
                  reported.push(next);
                  setValue(next);
                }}
              />
            </div>
          </LinkedRowOpenerContext>
        </FieldRowIdContext>
      </ModalShell>
    );
  }
  const app = await openApp({ app: Screen, seed: ['customData'] });
  return { ...app, reported, opened, box: dialog.getByLabelText(name, { exact: true }) };
}

test('a row can be found and linked, and Escape closes the list before the dialog', async () => {
  const { box, reported, opened, site } = await openField(SEEDED_TABLES.events, '介紹的書', {
    rows: [{ id: SEEDED_ROWS.lighthouse, title: '燈塔管理員' }],
    unseen: 1,
  });
  // Gives nine rows a common start of the title, so that the search for 海圖 has exactly nine
  // results.
  for (let at = 0; at < 9; at++)
    await site.services.customData.addRow(SEEDED_TABLES.books, { title: `海圖 ${at}` });
  await expect.element(dialog.getByText('另外還有 1 筆你看不到的資料')).toBeVisible();
  await box.click();
  await expect.poll(titles).toContain('潮間帶');
  // The lighthouse row is linked already, and picked rows are not listed.
  expect(titles()).not.toContain('燈塔管理員');
  expect((await site.askedFor(pickEndpoints.linkableRows)).at(-1)?.query).toEqual({
    row: 'event',
  });
  await expectAccessible(document.querySelector('[data-radix-popper-content-wrapper]')!);

  const scrolled = () => listed()[0]!.parentElement!;
  // The list is scrolled before the new search. Without the reset, the nine new results would
  // start somewhere in the middle.
  scrolled().scrollTop = 60;
  await userEvent.keyboard('海圖');
  await passTime(300);
  await expect.poll(titles).toHaveLength(9);
  expect(scrolled().scrollTop).toBe(0);
  // One Backspace for each character of 海圖. In an empty input the same key can remove a chip, as
  // the test with the people shows, and `reported` would then have an extra entry.
  await userEvent.keyboard('{Backspace}{Backspace}');

  // This Escape may reach only the list. The dialog must stay, and the input must keep the focus,
  // because the next step types without a click.
  await userEvent.keyboard('{Escape}');
  await expect.poll(listed).toEqual([]);
  await expect.element(dialog).toBeVisible();
  await expect.element(box).toHaveFocus();

  await compose('地');
  // This Enter falls within the composition, where it belongs to the input method. It must pick
  // nothing, which the single entry in `reported` confirms further down.
  await userEvent.keyboard('{Enter}');
  await endComposing('地');
  await passTime(300);
  await expect.poll(titles).toEqual(['給孩子的地圖']);
  await page.getByText('給孩子的地圖').click();
  await expect.poll(listed).toEqual([]);
  await expect.element(box).toHaveValue('');
  await expect.element(box).toHaveFocus();
  // The picked row is added behind the linked one, and `unseen` stays 1, so a pick does not lose
  // the rows that the person cannot see.
  expect(reported).toEqual([
    {
      rows: [
        { id: SEEDED_ROWS.lighthouse, title: '燈塔管理員' },
        { id: SEEDED_ROWS.maps, title: '給孩子的地圖' },
      ],
      unseen: 1,
    },
  ]);

  await dialog.getByText('給孩子的地圖').click();
  // The press on the chip goes to the opener from the context, which only notes the id here.
  expect(opened).toEqual([SEEDED_ROWS.maps]);
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a press in the input keeps its list open, even if the cell around it gets the focus first', async () => {
  // Starts with a picked person, because the test needs a chip to press. That person is not
  // listed, and two others remain.
  const { box } = await openField(SEEDED_TABLES.events, '主持', ['wu']);
  await box.click();
  await expect.poll(titles).toHaveLength(2);
  const chip = document.querySelector('[data-test=cell] [aria-current]')!;
  await userEvent.click(chip);
  await expect.element(box).toHaveFocus();
  expect(titles()).toHaveLength(2);

  // Typed text is cleared when the focus leaves the input. That 思 is still there after the press
  // shows that the press did not count as leaving.
  await userEvent.keyboard('思');
  await userEvent.click(chip);
  await expect.element(box).toHaveFocus();
  await expect.element(box).toHaveValue('思');
  // A press on a button outside the input does count as leaving, so the list closes and the text
  // goes.
  await dialog.getByText('別處').click();
  await expect.poll(listed).toEqual([]);
  await expect.element(box).toHaveValue('');
});

test('people keep their names while the value only has their ids, and a failed search does not say that nobody was found', async () => {
  const { box, reported, site } = await openField(SEEDED_TABLES.books, '選書人');
  await box.click();
  await userEvent.keyboard('思穎');
  await passTime(300);
  await expect.poll(titles).toEqual(['吳思穎wu@velmora.example']);
  await page.getByText('wu@velmora.example').click();
  // This field takes one person, so a plain id is reported instead of a list. The id carries no
  // name, and yet the next line expects the name on the chip.
  expect(reported).toEqual(['wu']);
  await expect.element(dialog.getByText('吳思穎')).toBeVisible();
  await box.click();
  // The pick has emptied the input, so these keys act on the chip. Removing the only person
  // reports null.
  await userEvent.keyboard('{Backspace}{Backspace}');
  expect(reported.at(-1)).toBe(null);

  // Only one answer fails, so the same search succeeds when the person presses the button to try
  // again.
  await site.disturb({ path: pickEndpoints.tablePeople.path, answer: { status: 500 }, times: 1 });
  await userEvent.keyboard('林');
  await passTime(300);
  await expect.element(page.getByText('搜尋失敗，請再試一次。')).toBeVisible();
  await page.getByRole('button', { name: '再試一次' }).click();
  await expect.poll(titles).toEqual(['林怡君lin@velmora.example']);
});

test.each([
  [SEEDED_TABLES.books, '選書人', '吳'],
  [SEEDED_TABLES.events, '介紹的書', '潮'],
])(
  'words that were picked from no list do not stay in the input of %s › %s',
  async (tableId, name, words) => {
    const { box, reported } = await openField(tableId, name);
    await box.click();
    // Tab moves the focus on without a pick. The text must go, and nothing may be reported.
    await userEvent.keyboard(`${words}{Tab}`);
    await expect.element(box).toHaveValue('');
    expect(reported).toEqual([]);
  },
);

test('a row that may not be linked is listed, and pressing it changes nothing', async () => {
  const picked = vi.fn();
  const field = v.parse(customTableFieldShape, { id: 1, name: '書', type: 'relation' });
  // The first row has no title and may not be linked, so one option covers both the substitute
  // title and the stated reason.
  const rows = [
    { id: '1', title: '', disabled: true },
    { id: '2', title: '潮間帶', disabled: false },
  ];
  const screen = await render(
    <RowSearchContext value={async () => rows}>
      <div className="pt-16">
        <FieldInput field={field} value={null} onChange={picked} />
      </div>
    </RowSearchContext>,
  );
  const box = screen.getByLabelText('書');
  await box.click();
  // `force` clicks without waiting for the button to count as enabled, which an option with
  // `aria-disabled` never does.
  await page.getByText('無標題').click({ force: true });
  await expect.element(box).toHaveFocus();
  expect(picked).not.toHaveBeenCalled();
  // The list is still open after the refused press, so the next row can be picked directly.
  expect(titles()).toEqual(['無標題你不能修改這筆資料，所以無法關聯', '潮間帶']);
  await page.getByText('潮間帶').click();
  // The reported row has only `id` and `title`, without `disabled`. As the value was null,
  // `unseen` starts at 0.
  expect(picked.mock.calls).toEqual([[{ rows: [{ id: '2', title: '潮間帶' }], unseen: 0 }]]);
});
