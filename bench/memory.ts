import type { Page } from 'playwright-core';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { APP_VISITS } from './kit/app-visits';
import type { Figure } from './kit/figure';
import { openProgram, SEND_BOX } from './kit/open-program';

/** The first round loads each app's code, and the second fills its caches. Later rounds should need no more memory. */
const [FIRST_COUNTED, LAST] = [2, 20];
const MOST = 1.2;

/**
 * Switches off the compilers that optimize code that runs often. Their results would add up during the measurement, and
 * hide a small leak.
 */
const BYTECODE_ONLY = '--js-flags=--no-turbofan --no-maglev --no-sparkplug';

/** Compares the page's memory after many rounds through all apps to that after the second round. */
export default async function benchMemory(): Promise<Figure[]> {
  const site = await startPracticeSite({ seeds: 'all' });
  const { page, close } = await openProgram({ site, until: SEND_BOX, switches: [BYTECODE_ONLY] });
  page.setDefaultTimeout(120_000);
  try {
    const held = await heldBy(page);
    let before: Awaited<ReturnType<typeof held>> | undefined;
    for (let round = 1; round <= LAST; round++) {
      for (const visit of Object.values(APP_VISITS)) await visit(page);
      if (round === FIRST_COUNTED) before = await held();
    }
    const after = await held();
    const compare = (name: string, unit: Figure['unit'], key: keyof typeof after): Figure[] => {
      const against: Figure = { name: `${name}, after ${FIRST_COUNTED} rounds`, value: before![key], unit };
      return [
        against,
        { name: `${name}, after ${LAST} rounds`, value: after[key], unit, against, most: MOST },
      ];
    };
    return [
      ...compare("the page's heap", 'kB', 'heap'),
      ...compare('DOM nodes', 'nodes', 'nodes'),
      ...compare('listeners', 'listeners', 'listeners'),
    ];
  } finally {
    await close();
    await site.close();
  }
}

/** Returns a function that collects all garbage and then measures the page's heap, DOM nodes and listeners. */
async function heldBy(page: Page) {
  const client = await page.context().newCDPSession(page);
  return async () => {
    // Objects that are finalized by one garbage collection may free more memory in the next one.
    for (let times = 0; times < 3; times++) await client.send('HeapProfiler.collectGarbage');
    const { usedSize } = await client.send('Runtime.getHeapUsage');
    const { nodes, jsEventListeners } = await client.send('Memory.getDOMCounters');
    return { heap: usedSize / 1000, nodes, listeners: jsEventListeners };
  };
}
