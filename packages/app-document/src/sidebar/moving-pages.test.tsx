/*
 * Runs the whole document app in a browser against seeded pages and checks two ways to move a
 * page: by dragging its row and through the dialog. Both tests compare the outline of the sidebar
 * and the lines of the open page.
 */
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { pickUp } from '@velmora/test-kit/mouse';
import { SEEDED_PAGES as pages } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import { page as screen } from 'vitest/browser';
import DocumentApp from '../document-app';

const rows = screen.getByTestId('page-tree-row');
const row = (title: string) => rows.filter({ hasText: title });
const button = (name: string) => screen.getByRole('button', { name, exact: true });
/**
 * Gives one string per rendered row, its level and then its text, so a wrong parent shows up as
 * well as a wrong order.
 */
const outline = () => rows.elements().map((at) => `${at.ariaLevel} ${at.textContent}`);

test('a dragged page is moved to the position of the marker, and adds nothing to the open page', async () => {
  const { lines, body, switchToEdit } = await openDocuments(DocumentApp, { open: 'notes' });
  await button('港邊書店').click();
  await expect.poll(outline).toContain('3 盤點');

  await switchToEdit();
  await expect.poll(lines).toContain('想讀的書');
  // Taken before both drags, so the comparison at the end covers the drop on the text and the drop
  // in the tree.
  const before = lines();
  const astray = await pickUp(row('開店與關店'));
  await astray.moveTo(body()!.firstElementChild!);
  await astray.release();

  const mouse = await pickUp(row('開店與關店'));
  // This drop lands after the target as its sibling, so both have level 2 in the outline below.
  await mouse.moveTo(row('退換貨規則'), 0.9);
  await mouse.release();
  await expect
    .poll(outline)
    .toEqual(['1 門市手冊', '2 進貨與退書', '3 盤點', '2 退換貨規則', '2 開店與關店', '2 薪資與排班']);
  expect(lines()).toEqual(before);
});

test('移動文件 moves the open page under the picked one, and a sentence with a link to it stays in its old parent, even after it was archived', async () => {
  const mention = [
    { type: 'text', text: '先看' },
    { type: 'pageLink', attrs: { pageId: pages.reading } },
  ];
  const { site, lines, goTo } = await openDocuments(DocumentApp, {
    open: 'reading',
    prepare: (site) =>
      site.services.pages.append(pages.notes, {
        type: 'doc',
        content: [{ type: 'paragraph', content: mention }],
      }),
  });
  await button('港邊書店').click();
  await button('more').click();
  await screen.getByText('移動文件').click();

  const dialog = screen.getByRole('dialog', { name: '移動文件' });
  await expect.element(dialog.getByRole('button', { name: '請款須知' })).toBeDisabled();
  await dialog.getByRole('button', { name: '盤點' }).click();
  await button('移動').click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The new parent 盤點 is at level 3, so the moved page is at level 4.
  await expect.poll(outline).toContain('4 想讀的書');

  // Written straight to the site's table, so the sidebar has to pick up a change that it did not
  // make.
  await site.tables.document_pages.patch(pages.reading, { archived_at: await site.time() });
  await expect.poll(outline).not.toContain('4 想讀的書');
  await goTo('notes');
  await expect.poll(lines).toEqual(['二樓靠窗的位置可以辦小型讀書會。', '先看想讀的書']);
});
