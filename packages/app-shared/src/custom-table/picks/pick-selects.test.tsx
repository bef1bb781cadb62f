/*
 * Checks in a real browser that the title select and the single-field select both react to edits
 * of one shared field list. The list is loaded from a parsed table, both pick stores are created
 * on top of it, and the two selects are rendered once. After that the test changes the field list
 * directly and reads the effect from the page. The steps build on each other, so their order
 * matters.
 */
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { createFieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { createFieldPick } from '@velmora/hooks/table-view/picks/field-pick-store';
import { createTitlePicks } from '@velmora/hooks/table-view/picks/title-picks-store';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FieldPickSelect } from './field-pick-select';
import { TitlePickSelect } from './title-pick-select';

/**
 * One array serves both the store and the select, because `types` must be the same list at each
 * render.
 */
const SELECT = ['select'];

test("the selects for a view's fields follow the field list of the same dialog", async () => {
  const fields = createFieldListStore();
  const table = { id: 'books', name: '書籍', fields: [{ id: 1, name: '書區', type: 'select' }] };
  fields.getState().load(v.parse(customTableShape, table));
  // `order` holds the keys by which the store addresses its fields, and this is the key of 書區.
  const [area = ''] = fields.getState().order;
  const color = createFieldPick(fields, SELECT, 1);
  const titles = createTitlePicks(fields, ['title', 'field:1']);
  await render(
    <>
      <TitlePickSelect id="titles" label="看板標題" picks={titles} fields={fields} />
      <FieldPickSelect label="看板顏色" pick={color} fields={fields} types={SELECT} />
    </>,
  );
  const select = page.getByRole('combobox', { name: '看板顏色' });
  const chips = () =>
    [...document.querySelectorAll('[data-test=combobox-chip]')].map(({ textContent }) => textContent);
  const { toggleEnabled, toggleBuiltin, add, retype, rename } = fields.getState();
  await expect.element(select).toHaveTextContent('書區');
  expect(chips()).toEqual(['標題', '書區']);

  // 書區 is the only field of type `select`, so turning it off leaves nothing to pick and the select
  // is disabled as well as empty.
  toggleEnabled(area);
  await expect.element(select).toHaveTextContent('（無）');
  await expect.element(select).toBeDisabled();
  expect(chips()).toEqual(['標題']);

  const added = add();
  rename(added, '狀態');
  retype(added, 'select');
  await select.click();
  await page.getByRole('option', { name: '狀態' }).click();
  // A field that was just added has no id yet, so the pick holds it by its key.
  expect(color.getState().picked).toEqual({ key: added, id: null });
  await page.getByLabelText('清除').click();
  await expect.element(select).toHaveTextContent('（無）');

  // 書區 is already off, so without the built-in title no title pick is left and the placeholder
  // appears.
  toggleBuiltin('title');
  await expect
    .element(page.getByRole('combobox', { name: '看板標題' }))
    .toHaveAttribute('placeholder', '（無）');
});
