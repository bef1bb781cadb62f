import axe from 'axe-core';
import { afterEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { EXAMPLE_PAGES, ExamplePage } from './example-page';

const LOOKS = ['light', 'dark'];
const cases = Object.keys(EXAMPLE_PAGES).flatMap((name) => LOOKS.map((look) => ({ name, look })));

afterEach(() => document.documentElement.classList.remove('dark'));

test.each(cases)('every control of $name can be read and used by all, $look', async ({ name, look }) => {
  document.documentElement.classList.toggle('dark', look === 'dark');
  const { container } = await render(<ExamplePage groups={EXAMPLE_PAGES[name]!} />);
  const { violations } = await axe.run(container, {
    // These speak of whole pages.
    rules: { region: { enabled: false }, 'page-has-heading-one': { enabled: false } },
  });
  const found = violations.flatMap(({ id, nodes }) =>
    nodes
      // The count that a tab shows is no part of its name.
      .filter(({ html }) => id !== 'label-content-name-mismatch' || !html.includes('role="tab"'))
      .map(({ html, failureSummary }) => `${id}: ${html.slice(0, 200)} ${failureSummary ?? ''}`),
  );
  expect(found).toEqual([]);
});
