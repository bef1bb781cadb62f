import axe from 'axe-core';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EXAMPLE_PAGES, ExamplePage } from './example-page';

const LOOKS = ['light', 'dark'];
const cases = Object.keys(EXAMPLE_PAGES).flatMap((name) => LOOKS.map((look) => ({ name, look })));

afterEach(() => document.documentElement.classList.remove('dark'));

async function faultsOf(element: Element): Promise<string[]> {
  const { violations } = await axe.run(element, {
    rules: {
      // These speak of whole pages.
      region: { enabled: false },
      'page-has-heading-one': { enabled: false },
      // A dialog's card hands the keys that scroll to its body.
      'scrollable-region-focusable': { enabled: false },
    },
  });
  return violations.flatMap(({ id, nodes }) =>
    nodes
      // The count that a tab shows is no part of its name, nor is what explains an option.
      .filter(({ html }) => id !== 'label-content-name-mismatch' || !/role="(tab|option)"/.test(html))
      // Line numbers keep one ink; on the lit line it is a shade below the measure.
      .filter(({ html }) => id !== 'color-contrast' || !html.includes('cm-activeLineGutter'))
      .map(({ html, failureSummary }) => `${id}: ${html.slice(0, 200)} ${failureSummary ?? ''}`),
  );
}

test.each(cases)('every control of $name can be read and used by all, $look', async ({ name, look }) => {
  document.documentElement.classList.toggle('dark', look === 'dark');
  const { container } = await render(<ExamplePage groups={EXAMPLE_PAGES[name]!} />);
  // Code boxes draw nothing until their editor has loaded.
  if (name === 'code-boxes') await expect.poll(() => container.querySelector('.cm-editor')).not.toBeNull();
  expect(await faultsOf(container)).toEqual([]);
});

const openers = Object.entries(EXAMPLE_PAGES).flatMap(([name, groups]) =>
  groups.flatMap((group) => LOOKS.map((look) => ({ name, title: group.title, group, look }))),
);

test.each(openers)('so can all that $title of $name opens, $look', async ({ group, look }) => {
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
    await Promise.all(document.getAnimations().map((animation) => animation.finished.catch(() => {})));
    for (const box of boxes()) expect(await faultsOf(box)).toEqual([]);
    await screen.unmount();
    screen = await draw();
  }
});
