import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';
import type { PracticeSite, PracticeSiteOptions } from '../../../../practice-site/src/practice-site';
import { TEST_CLOCK_SHIFT_MS } from '../test-day';
import { fromWire, toWire, type Reference, type Wired } from './wire';

/**
 * The practice site, for a test in Chromium. It runs in Node, so every use is an awaited call:
 *
 *   await site.tables.people.patch('lin', { name: '林' })   a function is called
 *   await site.asked()                                      a value is read
 *   await site.settings.minimumBuild(99)                    or set
 *
 * Arguments are copied, so a callback cannot be passed.
 */
export type RemoteSite = Remote<Omit<PracticeSite, 'address' | 'server' | 'close'>> & { address: string };

type Remote<Held> = {
  [Name in keyof Held]-?: Held[Name] extends (...given: infer Given) => infer Result
    ? (...given: Given) => Promise<Copied<Awaited<Result>>>
    : Held[Name] extends readonly unknown[] | string | number | boolean | null | undefined
      ? (next?: Held[Name]) => Promise<Held[Name]>
      : Remote<Held[Name]>;
};

/** A result is a copy, whose functions still run on the site. */
type Copied<Result> = Result extends (...given: infer Given) => infer Inner
  ? (...given: Given) => Promise<Copied<Awaited<Inner>>>
  : Extract<Result[keyof Result], (...given: never[]) => unknown> extends never
    ? Result
    : Result extends readonly unknown[] | Uint8Array | Promise<unknown> | string | number | boolean
      ? Result
      : { [Name in keyof Result]: Copied<Result[Name]> };

declare module 'vitest/browser' {
  interface BrowserCommands {
    startSite(options: Wired, clockShiftMs: number): Promise<string>;
    askSite(address: string, id: number, path: string[], given: Wired): Promise<Wired>;
    closeSite(address: string): Promise<void>;
  }
}

/** Starts a site for this test. It closes with the test, and fails it for an unknown request or a handler's fault. */
export async function startRemoteSite(
  options: Omit<PracticeSiteOptions, 'now' | 'features'> = {},
): Promise<RemoteSite> {
  const address = await commands.startSite(toWire(options), TEST_CLOCK_SHIFT_MS);
  onTestFinished(() => commands.closeSite(address));

  const ask = async (id: number, path: string[], given: unknown[]): Promise<unknown> =>
    fromWire(await commands.askSite(address, id, path, toWire(given)), resolveReference);

  const resolveReference = ({ kind, id }: Reference) => {
    if (kind === 'function') return (...given: unknown[]) => ask(id, [], given);
    const settled = ask(id, [], []);
    // A promise that the test never awaits must not fail it.
    settled.catch(() => {});
    return settled;
  };

  const memberAt = (path: string[]): unknown =>
    new Proxy(() => {}, {
      get(_, name) {
        if (path.length === 0 && name === 'address') return address;
        // Without this, awaiting the site would call its member "then".
        return typeof name === 'string' && name !== 'then' ? memberAt([...path, name]) : undefined;
      },
      apply: (_, __, given: unknown[]) => ask(0, path, given),
    });

  return memberAt([]) as RemoteSite;
}
