/*
 * Checks that a listener hears of a request's writes once, at its end, with the rows as they then
 * stand, whether the changes were kept or taken back.
 */
import { expect, test } from 'vitest';
import { personRow } from '../shared/people';
import { createDatabase } from './database';
import { createRequestChanges } from './request-changes';

test('the sync and the data folder learn of the writes of a request only after it has ended', async () => {
  const changes = createRequestChanges();
  const { tables, onWrite } = createDatabase(changes);
  const seen: unknown[] = [];
  onWrite((name) => seen.push([name, ...tables.people.all().map((person) => person.name)]));
  tables.people.put(personRow('lin', '林'));

  const rename = (name: string, outcome: string) =>
    changes.allOrNothing(
      async () => {
        tables.people.patch('lin', { name: '一半' });
        // Yields in mid-request, so a listener told too early would see the half-done name.
        await Promise.resolve();
        tables.people.patch('lin', { name });
        return outcome;
      },
      (reply) => reply === 'refused',
    );
  await rename('不行', 'refused');
  await rename('怡君', 'saved');
  // The first entry is the put outside any request, told at once; the second shows the name
  // restored after the refusal.
  expect(seen).toEqual([
    ['people', '林'],
    ['people', '林'],
    ['people', '怡君'],
  ]);
});
