/*
 * Checks what an open document app does when a colleague changes the rights to a page in the
 * middle of a session. Both tests change the share list on the test site directly and then watch
 * the screen, without reloading the app.
 */
import { openDocuments } from '@velmora/test-kit/document/open-documents';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import DocumentApp from '../../document-app';

const { forbidden, plants } = SEEDED_PAGES;
/**
 * Grants reading and nothing more. Sharing replaces the earlier list, so the same value gives
 * access to one page and takes editing away from the other.
 */
const LIN_READS = [{ kind: 'user', id: 'lin', words: ['view'] }];
const NOT_FOUND = '找不到這個頁面';

test('a page appears as soon as a colleague shares it, and disappears when they stop sharing it', async () => {
  const { site, screen, heading } = await openDocuments(DocumentApp, { open: 'forbidden' });
  await passTimeUntil(() => screen.getByText(NOT_FOUND).query());
  await site.services.pages.share(forbidden, LIN_READS);
  await screen.getByRole('button', { name: '與我共用' }).click();
  await screen.getByText('報價底稿').last().click();
  await expect.element(heading).toHaveTextContent('報價底稿');
  await site.services.pages.share(forbidden, []);
  await expect.element(screen.getByText(NOT_FOUND)).toBeVisible();
});

test('an editor who becomes a reader leaves 編輯 after the first refused edit, and still sees that text', async () => {
  const app = await openDocuments(DocumentApp, { open: 'plants' });
  const [firstLine] = await app.site.services.pages.lines(plants);
  // Editing has to start before the right is taken away, because the test is about an editor that
  // is already open.
  await app.switchToEdit();
  await app.site.services.pages.share(plants, LIN_READS);
  await app.typeAfter(firstLine!, 'x');
  await expect.poll(() => app.body()?.isContentEditable).toBe(false);
  // The site refused the `x`, but the line on screen keeps it, so the user can still copy what was
  // typed.
  expect(app.lines()[0]).toBe(`${firstLine}x`);
  await app.expectError('Failed to save an update');
});
