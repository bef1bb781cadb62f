/**
 * Returns the name of the lock that a shared worker holds until it ends. The browser releases it when the worker is
 * gone.
 */
export const lifeLocksOf = (workerName: string) => `life of ${workerName} `;

/** The message that a worker sends before it ends because nothing could be written. */
export const STORAGE_FAILED = 'storage failed';

/** The message that ends a worker which has only replaced another one temporarily. */
export const MAKE_WAY = 'make way';
