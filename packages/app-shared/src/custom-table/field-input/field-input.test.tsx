/*
 * Renders `FieldInput` in a real browser and checks what a person sees and which values are
 * reported. `fieldOf` builds a field and `draw` puts the needed contexts around the inputs. Tests
 * that change a value use `Owner`, which keeps it in state and prints it as JSON, so that the
 * stored form can be read from the page.
 */
import {
  customTableFieldShape,
  type CustomTableField,
} from '@velmora/core/custom-table/field/custom-table-field';
import { FIELD_TYPE_TRAITS } from '@velmora/core/custom-table/field/field-type-traits';
import { tableCatalogOf } from '@velmora/core/custom-table/table/table-catalog';
import { TableCatalogContext } from '@velmora/hooks/custom-table/use-table-list';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import type { PageServices } from '@velmora/sync/web/create-page-services';
import { CannedSite } from '@velmora/test-kit/examples/canned-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState, type ReactElement } from 'react';
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FieldInput } from './field-input';
import type { FieldInputProps } from './field-input-props';
import { FieldZoneContext } from './row-contexts';

/**
 * `type` may be any string, as the first test also draws types that have no traits. Parsing makes
 * settings that do not fit the shape throw here, and not later inside an input.
 */
const fieldOf = (type: string, settings: Partial<CustomTableField> = {}) =>
  v.parse(customTableFieldShape, { id: 1, custom_table_id: 't', name: '欄位', type, ...settings });

/**
 * Has no services at all, so an input that calls one in these tests throws.
 */
const PAGE = {} as PageServices;
const NO_TABLES = tableCatalogOf({ loaded: true, tables: [], projects: [] });

/**
 * The contexts are part of the rendered tree and not a wrapper option, so a later `rerender` with
 * a bare element drops them.
 */
const draw = (inputs: ReactElement) =>
  render(
    <PageServicesContext value={PAGE}>
      <TableCatalogContext value={NO_TABLES}>
        <CannedSite answers={{}}>{inputs}</CannedSite>
      </TableCatalogContext>
    </PageServicesContext>,
  );

/**
 * Each entry is wrong for most types in its own way: a bare number, a list with mixed and nested
 * items, or an object whose keys look right but hold the wrong types. 'constructor' is a name that
 * plain objects inherit, so a careless lookup by it finds a function instead of nothing.
 */
const ODD_VALUES = [
  undefined,
  42,
  true,
  '不是這個型態的字',
  [null, 3, ['深'], {}],
  { id: 5, title: '新的形式', rows: 7, unseen: '三', start: 1, url: null },
  { type: 'constructor', calculation: 'constructor', values: 'x', words: [1] },
];

// Each type is drawn 28 times: 7 values, with `is_multiple` off and on, editable and read-only.
test('a value of an unknown type or in a wrong format is shown and never changed', async () => {
  watchConsoleErrors();
  const changed = vi.fn();
  const types = [...Object.keys(FIELD_TYPE_TRAITS), 'signature', 'constructor'];
  const screen = await draw(
    <>
      {types.flatMap((type) =>
        ODD_VALUES.flatMap((value, at) =>
          [false, true].flatMap((flag) => [
            <FieldInput
              key={`${type}${at}${flag}`}
              field={fieldOf(type, { is_multiple: flag })}
              value={value}
              onChange={changed}
            />,
            <FieldInput
              key={`${type}${at}${flag}-read`}
              field={fieldOf(type, { is_multiple: flag, datetime_mode: 'range' })}
              value={value}
              readonly
              inGrid={flag}
              onChange={changed}
            />,
          ]),
        ),
      )}
    </>,
  );
  // The title comes from the object with `id` 5, so a value in a wrong format still shows what can
  // be read from it.
  expect(screen.container.textContent).toContain('新的形式');
  // Unmounting comes before the check, so that a change reported during cleanup is counted too.
  await screen.unmount();
  expect(changed).not.toHaveBeenCalled();
});

// 10:00 UTC is midnight of the next day in Kiritimati, which is 14 hours ahead. Reading the day
// from the UTC text would give 2026-10-07.
test('a day that the person may only read is the one in the time zone of its calendar', async () => {
  const screen = await draw(
    <FieldZoneContext value="Pacific/Kiritimati">
      <FieldInput
        field={fieldOf('datetime', { datetime_mode: 'date' })}
        value="2026-10-07T10:00:00.000Z"
        readonly
        onChange={() => {}}
      />
    </FieldZoneContext>,
  );
  await expect.element(screen.getByText('2026-10-08')).toBeVisible();
});

test('a thousand links are shown a hundred at a time', async () => {
  const rows = Array.from({ length: 1000 }, (_, id) => ({ id: `${id}`, title: `第 ${id} 筆` }));
  const screen = await draw(
    <FieldInput
      field={fieldOf('relation', { is_multiple: true })}
      value={{ rows, unseen: 0 }}
      onChange={() => {}}
    />,
  );
  // Counts the drawn links by their attributes and leaves out buttons, so the button for the rest
  // is not counted.
  const drawn = () => screen.container.querySelectorAll('[aria-current][aria-labelledby]:not(button)').length;
  expect(drawn()).toBe(100);
  // The button names what is left, 1000 - 100 = 900. One press adds the next hundred and not all
  // of them.
  await screen.getByRole('button', { name: '另有 900 個' }).click();
  expect(drawn()).toBe(200);
});

/**
 * `FieldInput` shows the value it is given, so without an owner that passes the new value back, a
 * pick would not appear. The `output` element has the role `status`, by which the tests find it.
 */
function Owner({ start, ...props }: Omit<FieldInputProps, 'value' | 'onChange'> & { start: unknown }) {
  const [value, setValue] = useState(start);
  return (
    <>
      <FieldInput {...props} value={value} onChange={setValue} />
      <output>{JSON.stringify(value)}</output>
    </>
  );
}

test('a choice is picked and cleared, and one that the person may not remove makes the field read-only', async () => {
  const field = fieldOf('select', {
    options: [
      { id: 'a', name: '甲' },
      { id: 'b', name: '乙' },
    ],
  });
  const screen = await draw(<Owner field={field} start="a" editableOptions={['a']} />);
  const output = screen.getByRole('status');
  await screen.getByRole('combobox').click();
  // 乙 is still listed but cannot be picked, because only 'a' is in `editableOptions`.
  await expect.element(screen.getByRole('option', { name: '乙' })).toHaveAttribute('data-disabled');
  await screen.getByRole('option', { name: '甲' }).click();
  await screen.getByRole('button', { name: '清除' }).click();
  await expect.element(output).toHaveTextContent('null');

  // The new root is a bare `Owner` without the contexts of `draw`, so React mounts a fresh one
  // whose state starts at 'b'. An `Owner` kept in place would ignore the new `start` and still
  // hold null.
  await screen.rerender(<Owner field={field} start="b" editableOptions={['a']} />);
  await expect.element(screen.getByText('乙')).toBeVisible();
  // 'b' may not be removed, so the pill is drawn without any select, although `readonly` is not
  // set.
  expect(screen.getByRole('combobox').query()).toBeNull();
});

test("a formula's result is a link only if it is a web, mail or telephone address", async () => {
  const spans = [
    'https://a.example',
    'mailto:a@a.example',
    'javascript:alert(1)',
    '/settings',
    'file:///a',
  ].map((link) => ({ text: link, link }));
  const value = { type: 'text', words: 'x', spans };
  const screen = await draw(<FieldInput field={fieldOf('formula')} value={value} onChange={() => {}} />);
  // The script, the relative path and the file address get no `a` element. The list is compared
  // whole, so an extra link fails the test as well.
  expect([...screen.container.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    'https://a.example',
    'mailto:a@a.example',
  ]);
});

test("a link in a formula's result shows where it leads if its words name another website", async () => {
  const link = 'https://evil.example/';
  // 'bank' and '.com' differ in format but share one link, so they must be judged together as
  // 'bank.com'. That names another site than the link, and the address is added once after both.
  // 說明 names no site and gets none.
  const spans = [
    { text: 'bank', link, bold: true },
    { text: '.com', link },
    { text: '、' },
    { text: '說明', link },
  ];
  const value = { type: 'text', words: '', spans };
  const screen = await draw(<FieldInput field={fieldOf('formula')} value={value} onChange={() => {}} />);
  await expect.element(screen.container).toHaveTextContent(`bank.com（${link}）、說明`);
});

test("only the start of a formula's result is drawn if it has thousands of formatted parts", async () => {
  // Bold alternates, so no two neighbours have the same format and could be drawn as one part.
  const spans = Array.from({ length: 5000 }, (_, at) => ({ text: `${at} `, bold: at % 2 === 0 }));
  const value = { type: 'text', words: 'x', spans };
  const screen = await draw(<FieldInput field={fieldOf('formula')} value={value} onChange={() => {}} />);
  // The ellipsis tells the person that the result goes on.
  await expect.element(screen.getByText(/…$/).first()).toBeVisible();
  expect(screen.container.querySelectorAll('span').length).toBeLessThan(400);
});

test('in a dialog, Escape closes only the open calendar, and the typed date is kept', async () => {
  const close = vi.fn();
  const field = fieldOf('datetime', { datetime_mode: 'date' });
  const screen = await draw(
    <ModalShell title="潮間帶" onClose={close}>
      <Owner field={field} start={null} />
    </ModalShell>,
  );
  await page.getByRole('button', { name: '欄位 選擇日期' }).click();
  // The date is typed without separators and is not confirmed with Enter, so Escape itself must
  // keep it.
  await userEvent.keyboard('20261005{Escape}');
  await expect.element(page.getByRole('button', { name: '欄位 2026-10-05' })).toHaveFocus();
  // Months count from 0 in `Date`, so 9 is October. The stored value is the start of that day in
  // the browser's own time zone.
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent(JSON.stringify(new Date(2026, 9, 5).toISOString()));
  // The first Escape must not reach the dialog. Only the second, with the calendar closed, closes
  // it, and just once.
  expect(close).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
  await screen.unmount();
});
