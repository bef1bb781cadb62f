/**
 * Thrown if the clock of this computer is fast. The shared worker sends only the name and the message of an error to
 * the windows, so `clockIsFastBy` reads the number of milliseconds from the message.
 */
export class ClockIsFast extends Error {
  override readonly name = 'ClockIsFast';

  constructor(byMs: number) {
    super(`This computer's clock is fast by ${byMs} ms.`);
  }
}

export const clockIsFastBy = (error: Error | undefined): number | null =>
  error?.name === 'ClockIsFast' ? Number(/\d+/.exec(error.message)?.[0]) : null;
