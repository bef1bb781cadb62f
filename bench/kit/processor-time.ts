import type { Page } from 'playwright-core';

/**
 * Returns a clock of the processor's time that the page's thread has taken, in microseconds. Other programs on the
 * machine do not lengthen it. `wanted` names the parts of the work that count, of Chromium's own metrics.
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
