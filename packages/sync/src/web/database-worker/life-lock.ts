/** What the lock is called that a shared worker holds all its life. The browser releases it when the worker dies. */
export const lifeLocksOf = (workerName: string) => `life of ${workerName} `;

/** What a worker says before it ends because nothing could be written. */
export const STORAGE_FAILED = 'storage failed';

/** Ends a worker that was only to stand in for another. */
export const MAKE_WAY = 'make way';
