import type { Page } from 'playwright-core';

/**
 * Returns a function that reads how much processor time the page's thread has used, in microseconds. Other programs on
 * the machine do not change it. `wanted` are the names of the metrics of Chromium that are added up.
 */
export async function processorTimeOf(page: Page): Promise<(wanted?: readonly string[]) => Promise<number>> {
  const client = await page.context().newCDPSession(page);
  await client.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async (wanted = ['TaskDuration']) => {
    const { metrics } = await client.send('Performance.getMetrics');
    const seconds = metrics.map(({ name, value }) => (wanted.includes(name) ? value : 0));
    return seconds.reduce((sum, each) => sum + each, 0) * 1e6;
  };
}
