import type { BrowserCommandContext } from 'vitest/node';
import type * as Site from '../../../../practice-site/src/practice-site';
import { fromWire, toWire, type Wired } from './wire.ts';

/**
 * What tests can use of each running site, by its address: first the site itself, and then the functions and promises
 * that it has returned to the test.
 */
const running = new Map<string, unknown[]>();

/** The half of `startRemoteSite` that runs in Node, inside the test runner. */
export const siteCommands = {
  async startSite({ project }: BrowserCommandContext, options: Wired, clockShiftMs: number): Promise<string> {
    const { startPracticeSite } = await project.import<typeof Site>('/practice-site/src/practice-site.ts');
    const site = await startPracticeSite({
      ...(fromWire(options) as Site.PracticeSiteOptions),
      now: () => Date.now() + clockShiftMs,
    });
    running.set(site.address, [site]);
    return site.address;
  },

  /**
   * Calls the member at `path` of the value with the number `id` in `running`. A member that is not a function is read,
   * or set if a value is given.
   */
  async askSite(_: BrowserCommandContext, address: string, id: number, path: string[], given: Wired) {
    const kept = running.get(address);
    if (!kept) throw new Error('The practice site of this test has been closed.');
    const values = fromWire(given) as unknown[];
    let owner: Record<string, unknown> = {};
    let member = kept[id];
    for (const name of path) {
      owner = member as Record<string, unknown>;
      member = owner[name];
    }
    if (typeof member === 'function') member = member.apply(owner, values);
    else if (values.length > 0) owner[path.at(-1)!] = values[0];
    return toWire(await member, (value) => kept.push(value) - 1);
  },

  async closeSite(_: BrowserCommandContext, address: string): Promise<void> {
    const site = running.get(address)?.[0] as Site.PracticeSite | undefined;
    running.delete(address);
    await site?.close();
  },
};
