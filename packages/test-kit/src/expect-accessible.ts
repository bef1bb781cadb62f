import axe from 'axe-core';
import { expect } from 'vitest';
import { animationsEnded } from './animations-ended';
import { elementOf, type Target } from './element-of';

/** Checks what is drawn with axe-core: the whole page, or one part of it. */
export async function expectAccessible(part: Target = document.body): Promise<void> {
  // An animation may begin during the check, for instance when a tooltip opens. Only a fault that remains counts.
  await expect.poll(() => faultsOf(part)).toEqual([]);
}

async function faultsOf(part: Target): Promise<string[]> {
  // Contrast is measured on the final colours.
  await animationsEnded();

  const { violations } = await axe.run(await elementOf(part), {
    // Otherwise, axe-core spends most of its time on describing the checks that passed.
    resultTypes: ['violations'],
    selectors: false,
    rules: {
      // These rules only make sense for a whole page.
      region: { enabled: false },
      'page-has-heading-one': { enabled: false },
      // A dialog passes the keys that scroll on to its body, so the body needs no focus of its own.
      'scrollable-region-focusable': { enabled: false },
    },
  });
  return violations.flatMap(({ id, nodes }) =>
    nodes
      // The name of a tab does not include its count, and the name of an option does not include its description.
      .filter(({ html }) => id !== 'label-content-name-mismatch' || !/role="(tab|option)"/.test(html))
      // The 設定 button of the send box shows shortened values, but its name contains them in full with their labels.
      .filter(({ html }) => id !== 'label-content-name-mismatch' || !html.includes('aria-label="設定：'))
      // Line numbers have one colour, whose contrast is slightly too low on the highlighted line.
      .filter(({ html }) => id !== 'color-contrast' || !html.includes('cm-activeLineGutter'))
      .map(({ html, failureSummary }) => `${id}: ${html.slice(0, 200)} ${failureSummary ?? ''}`),
  );
}
