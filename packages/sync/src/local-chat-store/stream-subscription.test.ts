import { expect, test } from 'vitest';
import { subscribeStreams, WHILE_OPEN, type StreamSource } from './stream-subscription';

test('if streams are refused, the others are unsubscribed, and the first error in their order is thrown', async () => {
  const unsubscribed: string[] = [];
  const database = {
    syncStream: (name: string) => ({
      async subscribe() {
        if (name.startsWith('refused')) throw new Error(name);
        return { unsubscribe: () => void unsubscribed.push(name) };
      },
    }),
  } as unknown as StreamSource;

  const names = ['a', 'refused first', 'refused second', 'b'];
  await expect(subscribeStreams(database, names, {}, WHILE_OPEN)).rejects.toThrow('refused first');
  expect(unsubscribed).toEqual(['a', 'b']);
});
