/*
 * Checks the link popup in a real browser, with a real pointer and keyboard. The tests hover a
 * link, find the popup by its input and then look at the document, the opened addresses or the
 * popup's position. They also cover what closes the popup and what must leave it open, including
 * edits by a second editor on the same text.
 */
import { positionOf } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { passTime } from '@velmora/test-kit/pass-time';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

// Otherwise the pointer could rest on a link when the next test draws its body.
afterEach(() => userEvent.unhover(document.body));

const BODY =
  '<p>top</p><p>more</p><p>see <a href="https://a.example/">first</a> or <a href="https://b.example/">second</a></p>';
/**
 * The input stands for the whole popup: if it is in the document, the popup is open.
 */
const address = page.getByPlaceholder('貼上連結');
const link = (name: string) => page.getByRole('link', { name });
const button = (name: string) => page.getByRole('button', { name });

test('the popup shows the link under the pointer, opens its address and removes the link', async () => {
  const { editor, opened } = await drawEditor({ content: BODY });
  await link('first').hover();
  await expect.element(address).toHaveValue('https://a.example/');
  await link('second').hover();
  await expect.element(address).toHaveValue('https://b.example/');

  for (const typed of ['  ', 'javascript:alert(1)', ' c.example ']) {
    await address.fill(typed);
    await button('開啟連結').click();
  }
  expect(opened).toEqual(['https://c.example']);
  await button('移除連結').click();
  await expect.element(link('second')).not.toBeInTheDocument();
  expect(editor.view.hasFocus()).toBe(true);

  await link('first').hover();
  await expect.element(address).toBeVisible();
  await page.getByText('top').hover({ position: { x: 500, y: 5 } });
  await expect.element(address).not.toBeInTheDocument();
});

test('a scroll that moves the link closes the popup, and so does Escape, which keeps the dialog open', async () => {
  const closed: string[] = [];
  await drawEditor({ content: BODY }, (body) => (
    <ModalShell title="資料" onClose={() => closed.push('dialog')}>
      <div data-test="pane" className="h-36 overflow-y-auto">
        {body}
      </div>
    </ModalShell>
  ));
  await link('first').hover();
  await address.click();
  const box = (await address.findElement()).parentElement!.getBoundingClientRect();
  const words = (await link('first').findElement()).getBoundingClientRect();
  // The popup's left edge is level with the link's, and its bottom edge is 4 pixels above the
  // link.
  expect([box.left - words.left, words.top - box.bottom].map(Math.round)).toEqual([0, 4]);
  await userEvent.keyboard('{Escape}');
  await expect.element(address).not.toBeInTheDocument();
  // The popup has taken the Escape key, so the dialog around it was not asked to close.
  expect(closed).toEqual([]);

  await link('second').hover();
  await address.click();
  // The input has the focus here, so the popup closes although somebody is in it.
  (await page.getByTestId('pane').findElement()).scrollTop = 10;
  await expect.element(address).not.toBeInTheDocument();
});

test('a half-typed address is kept while the pointer is on another link or somebody else types, until the link is deleted', async () => {
  const { colleague } = await drawWithColleague(BODY);
  await link('second').hover();
  await address.fill('new.exam');
  await link('first').hover();
  // Gives a switch to the first link time to happen, if there were one, before the typing goes on.
  await passTime(400);
  colleague.commands.insertContentAt(0, '<p>a line</p>');
  colleague.commands.insertContentAt(positionOf(colleague, 'see'), 'please do ');
  await userEvent.keyboard('ple{Enter}');
  await expect.element(link('second')).toHaveAttribute('href', 'https://new.example');
  await expect.element(link('first')).toHaveAttribute('href', 'https://a.example/');

  await link('first').hover();
  await address.click();
  const from = positionOf(colleague, 'first');
  colleague.commands.deleteRange({ from, to: from + 'first or '.length });
  await expect.element(address).not.toBeInTheDocument();
});
