/**
 * The wait before the next try: one second after the first failure, twice as long after each further one, and at most
 * 30 seconds.
 */
export const doublingWaitMs = (failuresInARow: number) => Math.min(1000 * 2 ** (failuresInARow - 1), 30_000);
