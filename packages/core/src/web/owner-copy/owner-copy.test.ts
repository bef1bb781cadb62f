/*
 * Tests the owner's copy and the loading around it with storage held in memory. The first test
 * holds a write back between its beginning and its storing, to place a clear in that gap. The
 * second goes through online, offline and failing loads in one sequence, where later steps use
 * what earlier ones stored.
 */
import { expect, test, vi } from 'vitest';
import { HttpError } from '../../http/http-client';
import { loadWithOwnerCopy } from './load-with-owner-copy';
import { ownerCopyOver, type StoredCopy } from './owner-copy';

/** A storage in which the test decides when a write continues. */
function slowStorage(name: string) {
  const slow = { stored: undefined as unknown, ready: () => {} };
  return Object.assign(slow, {
    name,
    read: async () => slow.stored,
    beginPut: () => async () => {
      // Runs as soon as the write is called, before anything is awaited. A test can therefore call
      // `ready` right after starting a write.
      await new Promise<void>((resolve) => (slow.ready = resolve));
      return async (stored: StoredCopy) => void (slow.stored = stored);
    },
    delete: async () => void (slow.stored = undefined),
  });
}

test('a clear cancels every write that began before it, from any object', async () => {
  const storage = slowStorage('overtaken');
  // Two objects over the same name share one count of clears, so a clear through one cancels a
  // write begun through the other.
  const [reader, clearing] = [ownerCopyOver(storage), ownerCopyOver(storage)];
  const write = reader.beginWrite('lin')('data');
  await clearing.clear();
  storage.ready();
  await expect(write).rejects.toThrow('The kept overtaken was cleared after this write began.');
  expect(storage.stored).toBeUndefined();

  const later = reader.beginWrite('lin')('data');
  storage.ready();
  await later;
  expect([await reader.read('lin'), await reader.read('wu')]).toEqual(['data', null]);
  // Text without an owner is not a stored copy, so it is read as null.
  storage.stored = 'data';
  expect(await reader.read('lin')).toBeNull();
});

test('the value is loaded from the site, and the copy is only used if the site cannot be reached', async () => {
  const stored: Record<string, string> = {};
  const copy = {
    read: async (ownerId: string) => stored[ownerId] ?? null,
    beginWrite: (ownerId: string) => async (value: string) => void (stored[ownerId] = value),
    clear: async () => {},
  };
  const load = vi.fn(async () => 'new');
  const ask = (ownerId: string | null, online = true) =>
    loadWithOwnerCopy({ load, copy, ownerId, connectivity: { isOnline: () => online } });
  const offline = new TypeError('Failed to fetch');

  expect(await ask(null)).toEqual({ kind: 'loaded', value: 'new', fromCopy: false });
  // Nothing is stored yet, because the load before had no owner and so kept no copy.
  expect(await ask('lin', false)).toEqual({ kind: 'unavailable' });
  await ask('lin');
  load.mockRejectedValue(offline);
  // The site now fails, so `new` comes from the copy that the previous call stored for `lin`.
  expect(await ask('lin')).toEqual({ kind: 'loaded', value: 'new', fromCopy: true });
  expect([await ask('wu'), await ask(null)]).toEqual([{ kind: 'unavailable' }, { kind: 'unavailable' }]);
  // An answer with status 500 means that the site was reached. The error is thrown although a copy
  // for `lin` exists.
  load.mockRejectedValue(new HttpError(500, 'Server Error'));
  await expect(ask('lin')).rejects.toThrow('Server Error');

  // If the copy cannot be stored, the loaded value is still returned.
  load.mockResolvedValue('newer');
  copy.beginWrite = () => () => Promise.reject(new Error('full'));
  expect(await ask('lin')).toEqual({ kind: 'loaded', value: 'newer', fromCopy: false });
});
