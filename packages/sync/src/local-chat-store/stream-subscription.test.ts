import { expect, test } from 'vitest';
import { allOrNoSubscriptions } from './stream-subscription';

test('when streams are refused the others are let go, and the first refusal in their order is thrown', async () => {
  const letGo: string[] = [];
  const granted = async (name: string) => ({
    waitForFirstSync: async () => {},
    unsubscribe: () => void letGo.push(name),
  });
  const refusedLate = Promise.resolve().then(() => Promise.reject(new Error('first')));

  const asked = [granted('a'), refusedLate, Promise.reject(new Error('second')), granted('b')];
  await expect(allOrNoSubscriptions(asked)).rejects.toThrow('first');
  expect(letGo).toEqual(['a', 'b']);
});
