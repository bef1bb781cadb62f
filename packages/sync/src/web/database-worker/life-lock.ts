/**
 * Each shared worker holds a lock until it ends, and the browser releases it when the worker is gone. Returns the start
 * of the lock's name, which ends with an id of its own.
 */
export const lifeLocksOf = (workerName: string) => `life of ${workerName} `;

/** The message that a worker sends before it ends because nothing could be written. */
export const STORAGE_FAILED = 'storage failed';

/** The message that ends a worker which has only replaced another one temporarily. */
export const END_TEMPORARY_WORKER = 'make way';
