import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../expect-accessible';
import { EXAMPLE_PAGES, ExamplePage } from './example-page';

const LOOKS = ['light', 'dark'];
const cases = Object.keys(EXAMPLE_PAGES).flatMap((name) => LOOKS.map((look) => ({ name, look })));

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

test.each(openers)(
  'the dialogs and menus of "$title" on the page $name are accessible, $look',
  async ({ group, look }) => {
    document.documentElement.classList.toggle('dark', look === 'dark');
    const draw = () => render(<ExamplePage groups={[group]} />);
    let screen = await draw();
    const count = screen.container.querySelectorAll('[data-keys]').length;
    for (let at = 0; at < count; at++) {
      const opener = screen.container.querySelectorAll<HTMLElement>('[data-keys]')[at]!;
      (opener.matches('button') ? opener : opener.querySelector('button')!).focus();
      for (const key of opener.dataset.keys!.split(' ')) await userEvent.keyboard(`{${key}}`);
      const boxes = () => [...document.querySelectorAll('[role$=dialog], [role=menu], [role=listbox]')];
      await expect.poll(boxes).not.toEqual([]);
      for (const box of boxes()) await expectAccessible(box);
      await screen.unmount();
      screen = await draw();
    }
  },
);
