/**
 * Where the rows in hand end: nothing follows, a read of the first batch is out, a later batch is being read, more
 * rows follow, or a later batch failed and can be read again.
 */
export type BatchTail = 'ended' | 'waiting' | 'reading' | 'more' | 'failed';
