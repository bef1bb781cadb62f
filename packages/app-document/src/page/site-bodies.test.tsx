/*
 * Opens seeded pages in the real editor, writes into them and compares the result with what the
 * site has stored. One test covers typing by the person alone, the other a text that an agent
 * appends meanwhile.
 */
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import DocumentApp from '../document-app';

// The practice site reads and writes Yjs without the editor's schema. These tests check that both agree.

test("the editor accepts every kind of block from the site's log, and typing changes only its own line", async () => {
  const { site, column, switchToEdit, typeAfter } = await openDocuments(DocumentApp, { open: 'handbook' });
  const { pages } = site.services;
  const planted = await pages.body(SEEDED_PAGES.handbook);
  await expect.element(column.getByText('客訂單.pdf')).toBeInTheDocument();
  await switchToEdit();
  await typeAfter('客人說「隨便看看」', '好');

  // Builds the expected body from the planted one by changing a single piece of text. Any other
  // block that the editor altered on loading or typing would fail the match.
  const typed = JSON.parse(JSON.stringify(planted).replace('隨便看看。', '隨便看看。好')) as object;
  await expect.poll(() => pages.body(SEEDED_PAGES.handbook)).toMatchObject(typed);
  const logged = await pages.body(SEEDED_PAGES.handbook);
  // The editor's own copy contains every attribute, even those without a value.
  await expect
    .poll(async () => JSON.parse((await site.tables.page_cached_copies.get(SEEDED_PAGES.handbook))!.content!))
    .toMatchObject(logged);
});

test("an agent's text appears with its caret while the person writes, and both texts are kept", async () => {
  const { site, column, lines, switchToEdit, typeAfter } = await openDocuments(DocumentApp, {
    open: 'plants',
  });
  const { pages } = site.services;
  await expect.element(column.getByText('蕨類放在北側')).toBeVisible();
  // Waits until the page has joined its presence channel, so that the agent's caret can be
  // received when the text is appended.
  await expect.poll(() => site.live.channels()).toContain(`presence-document.page.${SEEDED_PAGES.plants}`);
  await switchToEdit();
  await typeAfter('新種的灌木', '雨天不用。');
  await pages.append(SEEDED_PAGES.plants, ['冬天改成三天一次。']);

  // The caret's label is part of the line's text on the screen, hence the 'AI Agent' at the end.
  // The site's own lines, checked below, do not contain it.
  await expect.poll(() => lines()[2]).toBe('冬天改成三天一次。AI Agent');
  await expect.element(column.getByText('AI Agent', { exact: true })).toBeVisible();
  await expect
    .poll(() => pages.lines(SEEDED_PAGES.plants))
    .toEqual([
      '新種的灌木頭一個月每天清晨澆水。雨天不用。',
      '蕨類放在北側的牆邊，避開午後的太陽。',
      '冬天改成三天一次。',
    ]);
});
