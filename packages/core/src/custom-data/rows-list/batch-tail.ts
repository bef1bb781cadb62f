/**
 * What follows the loaded rows. "ended": nothing. "waiting": the first batch, which is still being read. "reading": a
 * later batch, which is being read. "more": rows that can be loaded. "failed": a batch that could not be read, and can
 * be read again.
 */
export type BatchTail = 'ended' | 'waiting' | 'reading' | 'more' | 'failed';
