/*
 * Checks the example pages for accessibility in light and dark. One test draws each page whole;
 * the other draws one group at a time, presses the keys in `data-keys` and checks the boxes that
 * open. Both lists of cases come from the page registry, so a new example file is tested without a
 * change here.
 */
import { listenToPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../expect-accessible';
import { EXAMPLE_PAGES, ExamplePage } from './example-page';

const LOOKS = ['light', 'dark'];
const cases = Object.keys(EXAMPLE_PAGES).flatMap((name) => LOOKS.map((look) => ({ name, look })));

// The class sits on the document element, outside what is rendered, so unmounting would leave it
// for the next test.
afterEach(() => document.documentElement.classList.remove('dark'));

test.each(cases)('every control on the page $name is accessible, $look', async ({ name, look }) => {
  document.documentElement.classList.toggle('dark', look === 'dark');
  const { container } = await render(<ExamplePage groups={EXAMPLE_PAGES[name]!} />);
  // Even a preloaded code box is drawn a moment after the rest of the page.
  if (name === 'code-boxes') await expect.poll(() => container.querySelector('.cm-editor')).not.toBeNull();
  await expectAccessible(container);
});

const openers = Object.entries(EXAMPLE_PAGES).flatMap(([name, groups]) =>
  groups.flatMap((group) => LOOKS.map((look) => ({ name, title: group.title, group, look }))),
);

/** Whether a key press is passed on to the page below the open boxes. */
function reachesPage(): boolean {
  // Dispatching is synchronous, so the calls can be counted at once. The listener is removed
  // before returning, or it would stay for later checks.
  const onKey = vi.fn();
  const stop = listenToPageKeys('keydown', onKey);
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true }));
  stop();
  return onKey.mock.calls.length > 0;
}

test.each(openers)(
  'the dialogs and menus of "$title" on the page $name are accessible, $look',
  async ({ group, look }) => {
    document.documentElement.classList.toggle('dark', look === 'dark');
    const draw = () => render(<ExamplePage groups={[group]} />);
    let screen = await draw();
    // Counted once, but looked up again by index in each round, because every round draws new
    // elements.
    const count = screen.container.querySelectorAll('[data-keys]').length;
    for (let at = 0; at < count; at++) {
      const opener = screen.container.querySelectorAll<HTMLElement>('[data-keys]')[at]!;
      // `data-keys` is either on the button itself or on a wrapper, where the first button gets
      // the focus.
      (opener.matches('button') ? opener : opener.querySelector('button')!).focus();
      for (const key of opener.dataset.keys!.split(' ')) await userEvent.keyboard(`{${key}}`);
      // A function, so that each call reads the page as it is now. It searches the whole document
      // because boxes may be drawn outside the container. `[role$=dialog]` also matches
      // `alertdialog`.
      const boxes = () => [...document.querySelectorAll('[role$=dialog], [role=menu], [role=listbox]')];
      await expect.poll(boxes).not.toEqual([]);
      for (const box of boxes()) await expectAccessible(box);
      if (boxes().some((box) => box.matches('[role=menu], [role=listbox]')))
        expect(reachesPage()).toBe(false);
      // Drawing afresh closes what was opened, so the next opener starts from a clean page.
      await screen.unmount();
      screen = await draw();
    }
  },
);
