/*
 * Runs a save through `call` with an http object whose first `send` fails, and compares the bodies
 * of both tries. The body is a function, so each try reads `newest` again.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { call, endpoint } from '../http/endpoint';
import type { HttpSendOptions } from '../http/http-client';
import { changesOverNewest } from './changes-over-newest';
import { mergedList, type MergeStates } from './merged-list';

interface Role {
  name: string;
  note: string;
  members: string[];
}

const saveRoleEndpoint = endpoint({
  method: 'PATCH',
  path: '/roles/:id',
  body: v.partial(v.object({ name: v.string(), note: v.string(), members: v.array(v.string()) })),
  whenLost: 'again',
  answer: 'none',
});

test('a save contains what others have changed in the same lists, also if it is repeated after a lost response', async () => {
  const before: Role = { name: '編輯', note: '', members: ['lin', 'wu'] };
  // The new name must not be overwritten, so it is missing from the body.
  let newest: Role = { ...before, name: '編輯部', members: ['lin', 'wu', 'chen'] };
  const sent: unknown[] = [];
  const http = {
    async send(_path: string, options: HttpSendOptions = {}) {
      sent.push(options.json);
      if (sent.length > 1) return new Response();
      // Others add ho and remove lin between the two tries, and then the first response is lost.
      newest = { ...newest, members: ['wu', 'chen', 'ho'] };
      throw new TypeError('Failed to fetch');
    },
  };
  const form = {
    before,
    changed: { ...before, note: '舊', members: ['wu'] },
    read: async () => newest,
    merges: { members: (states: MergeStates<string[]>) => mergedList(states, String) },
  };
  await call(http, saveRoleEndpoint, { params: { id: 1 }, body: changesOverNewest(form) });
  const changes = { note: '舊', members: ['wu', 'chen', 'ho'] };
  // Removing lin from lin, wu, chen leaves wu, chen. The second try starts from the newer list, so
  // ho stays.
  expect(sent).toEqual([{ note: '舊', members: ['wu', 'chen'] }, changes]);

  // With `bodyOf`, the unchanged name comes from `newest`.
  const whole = changesOverNewest({ ...form, bodyOf: (own, others) => ({ ...others, ...own }) });
  expect(await whole()).toEqual({ ...newest, ...changes });
});
