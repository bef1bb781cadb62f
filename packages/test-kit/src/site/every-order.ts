import { firstPause } from '@velmora/core/http/retry-pauses';
import type { HttpClient } from '@velmora/core/http/http-client';
import { startPracticeSite, type PracticeSite } from '../../../../practice-site/src/practice-site';
import { createHandTimers, type HandTimers } from '../hand-timers';
import { seededNumbers } from '../seeded-numbers';
import { createHeldConnection, type Fate } from './held-connection';
import { signInOn } from './site-client';

export interface OrderedCase {
  /** What may happen, by name. A step that returns false cannot happen now. */
  steps: Record<string, () => unknown>;
  /** Called once all requests have ended. Returns what is wrong, or nothing. */
  fault(): unknown;
}

export interface OrderParts {
  site: PracticeSite;
  http: HttpClient;
  /** The client of another window, whose requests are answered at once. */
  elsewhere: HttpClient;
  timers: HandTimers;
  /** Lets time pass while the held requests wait. */
  pass(ms: number): Promise<void>;
  /** Lets time pass while all requests are answered. */
  rest(ms: number): Promise<void>;
}

export interface EveryOrder {
  seeds?: string[];
  /** Opens the store anew for each order. */
  open(parts: OrderParts): Promise<OrderedCase>;
  /** Orders that have failed once. They are tried first. */
  failedOnce?: string[];
  /** All orders of up to so many steps are tried, and then `random` ones of up to `longest`. */
  upTo: number;
  random?: number;
  longest?: number;
  seed?: number;
  /** What may become of a request. */
  fates?: Fate[];
  holds?(method: string, path: string): boolean;
  /** How long the program gets to send the rest. */
  restMs?: number;
}

/** A site keeps what each order has made, and lists of it grow. */
const ORDERS_PER_SITE = 100;

/**
 * Runs a store through the orders of its steps, of a pause and of its responses. Returns the shortest that fails.
 * `ORDERS=20` tries 20 times as many random ones, and `ORDER='type, pause, lose'` only that one.
 */
export async function findBrokenOrder(options: EveryOrder) {
  const { upTo, random = 0, longest = 12, seed = 1, fates = ['answer', 'lose'] } = options;
  let timers = createHandTimers();
  const startSite = () =>
    startPracticeSite({ seeds: options.seeds, now: () => timers.now(), accessSeconds: 1e9 });
  let site = await startSite();
  const [usualPause, { warn, error }] = [firstPause.ms, { ...console }];
  firstPause.ms = 250;
  // The program logs each failed request.
  console.warn = console.error = () => {};
  let names: string[] = [];
  let begun = 0;
  let tried = 0;

  /** Returns the fault, or null. With `isWhole`, undefined if a step cannot happen; else that step is left out. */
  async function run(order: readonly string[], isWhole = false): Promise<string | null | undefined> {
    // What an earlier order has left behind does not run any more. Each order begins with a new minute, because the site
    // stores whole seconds.
    timers = createHandTimers(Math.ceil(timers.now() / 60_000 + 1) * 60_000);
    if (++begun % ORDERS_PER_SITE === 0) {
      await site.close();
      site = await startSite();
    }
    const connection = createHeldConnection(options.holds);
    const { http } = await signInOn(site, 'lin', connection.send);
    const { http: elsewhere } = await signInOn(site, 'lin');
    /** Timers and requests take turns, at first in short steps. */
    const pass = async (ms: number, meanwhile = () => {}) => {
      for (let passed = 0, step = 50; passed < ms; passed += step, step = Math.ceil(step * 1.2)) {
        meanwhile();
        await connection.settle();
        await timers.pass(Math.min(step, ms - passed));
      }
      await connection.settle();
    };
    const rest = (ms: number) =>
      pass(ms, () => {
        while (connection.next('answer'));
      });
    const opened = await options.open({ site, http: { ...http, timers }, elsewhere, timers, pass, rest });
    const steps: OrderedCase['steps'] = { ...opened.steps, pause: () => pass(700) };
    for (const fate of fates) steps[fate] = () => connection.next(fate);
    names = Object.keys(steps);
    connection.isHeld = true;
    for (const name of order) {
      if ((await steps[name]!()) === false && isWhole) return undefined;
      await timers.pass(50);
      await connection.settle();
    }
    connection.isHeld = false;
    await rest(options.restMs ?? 20_000);
    tried += 1;
    const fault = await opened.fault();
    return fault ? JSON.stringify(fault) : null;
  }

  try {
    await run([]);
    const only = process.env['ORDER'];
    const times = only ? 0 : Number(process.env['ORDERS'] ?? 1);
    for (const order of only ? [only] : (options.failedOnce ?? [])) {
      const steps = order.split(', ');
      // With `ORDER`, the other tests of the file have other steps.
      const fault = steps.every((name) => names.includes(name)) ? await run(steps) : null;
      if (fault) return { order, fault, tried };
    }
    for (let ends: string[][] = [[]], length = 0; length < (only ? 0 : upTo); length++) {
      const next: string[][] = [];
      for (const order of ends.flatMap((end) => names.map((name) => [...end, name]))) {
        if (order.at(-1) === 'pause' && order.at(-2) === 'pause') continue;
        const fault = await run(order, true);
        if (fault) return { order: order.join(', '), fault, tried };
        if (fault === null) next.push(order);
      }
      ends = next;
    }
    const pick = seededNumbers(seed);
    for (let round = 0; round < random * times; round++) {
      let order = Array.from({ length: upTo + 1 + pick(longest - upTo) }, () => names[pick(names.length)]!);
      let fault = await run(order);
      for (let at = 0; fault && at < order.length; at++) {
        const shorter = order.toSpliced(at, 1);
        const same = await run(shorter);
        if (same) [order, fault, at] = [shorter, same, -1];
      }
      if (fault) return { order: order.join(', '), fault, tried };
    }
    return { order: null, fault: null, tried };
  } finally {
    if (process.env['ORDERS']) console.info(`${tried} orders`);
    firstPause.ms = usualPause;
    Object.assign(console, { warn, error });
    await site.close();
  }
}
