/*
 * Checks how the holder shares, drops and replaces its one socket, with a `build` function that
 * returns mock sockets instead of connecting.
 */
import { expect, test, vi } from 'vitest';
import type { HttpClient } from '../../http/http-client';
import type { BroadcastConfig } from '../start-up/start-up-data';
import type { CollabSocket } from './collab-socket';
import { createSocketHolder } from './socket-holder';

const socket = () => ({ disconnect: vi.fn(), socketId: vi.fn() }) as unknown as CollabSocket;
const holderOver = (build: () => Promise<CollabSocket>) =>
  createSocketHolder({} as BroadcastConfig, {} as HttpClient, build);

test('the first caller opens the only socket, and after a failure the next caller tries again', async () => {
  const made = socket();
  // Only the first call rejects; later calls return `made`.
  const build = vi.fn(async () => made).mockRejectedValueOnce(new Error('no code'));
  const holder = holderOver(build);
  expect([holder.current(), build.mock.calls.length]).toEqual([null, 0]);
  expect([holder.get(), holder.get()]).toEqual([null, null]);
  // Joins the attempt that the first `get` started, hence one call of `build`. `get` itself hides
  // the failure, and only `ready` passes it on.
  await expect(holder.ready()).rejects.toThrow('no code');
  expect(build).toHaveBeenCalledOnce();

  expect(await holder.ready()).toBe(made);
  expect({ get: holder.get(), current: holder.current() }).toEqual({ get: made, current: made });
  expect(build).toHaveBeenCalledTimes(2);
});

test('a socket that is opened after the close is closed, and the next caller opens another one', async () => {
  const [late, next] = [socket(), socket()];
  const build = vi.fn(async () => next).mockResolvedValueOnce(late);
  const holder = holderOver(build);
  const opening = holder.ready();
  // Closes while `build` is still running. The socket that arrives afterwards has no owner, so the
  // holder must disconnect it instead of keeping it.
  holder.close();
  await opening;
  expect(late.disconnect).toHaveBeenCalledOnce();
  expect(holder.current()).toBeNull();

  await holder.ready();
  holder.close();
  expect(next.disconnect).toHaveBeenCalledOnce();
  expect(holder.current()).toBeNull();
});
