/*
 * Opens buckets over one stub stream that fills two tables with no rows, under two names: the
 * first has to be refused with an error, and the second gives a bucket without operations.
 */
import { expect, test } from 'vitest';
import type { Site } from '../../kit/site';
import { createDatabase } from '../database';
import { createStreamBuckets } from './stream-buckets';

test('a stream sends only the tables that docs/site.md lists for it', () => {
  const database = createDatabase({ noteUndo() {}, onEnd: (work) => work() });
  const buckets = createStreamBuckets({ site: { now: () => 0 } as Site, database, onChange() {} });
  const open = (name: string) =>
    buckets.bucketFor(name, { rows: () => ({ document_pages: [], ai_messages: [] }) }, 'lin', {});
  expect(() => open('page_tree_owned')).toThrow('"page_tree_owned" fills ai_messages');
  expect(open('sent_with_every_connection').count()).toBe(0);
});
