import { expect, test, vi } from 'vitest';
import { createHttpClient, type HttpClient } from '../http/http-client';
import { duplicateRemapOf } from './duplicate-remap';
import { permissionReadsWith } from '../permission/permission-requests';
import { pagePermissionFieldsShape } from './page-permission-fields';
import * as page from './page-requests';
import { LAST_POSITION } from './tree/page-drop';

/**
 * Gives the same answer to each request and records what was sent. `sent` is filled while the
 * requests run, so read it after awaiting them.
 */
function siteAnswering(answer: unknown) {
  const sent: { line: string; socketId: string | null }[] = [];
  const http = createHttpClient({
    baseUrl: '',
    tokens: { token: () => null, ensure: async () => null },
    async fetch(address, { method, body, headers } = {}) {
      // Shortens the common path to `P`, so that a recorded line reads like `PATCH P/a/lock`.
      // Without a body, `trim` removes the space left at the end.
      const tail = (address as string).replace('/document/api/pages', 'P');
      const line = `${method} ${tail} ${(body as string | undefined) ?? ''}`.trim();
      sent.push({ line, socketId: new Headers(headers).get('X-Socket-ID') });
      // For an `undefined` answer, `JSON.stringify` returns undefined and the response has an
      // empty body.
      return new Response(JSON.stringify(answer));
    },
  });
  return { http, sent };
}

const doc = { type: 'doc' };
/**
 * Passed to the archive, lock and favorite requests, whose endpoints have `whenLost:
 * 'if-missing'`. Creating and duplicating take a function that returns null instead.
 */
const looks = async () => false;

/**
 * Each case has the expected line, the request, the site's answer and the expected result. Several
 * answers differ from their results on purpose: the id 7 becomes the text '7', settings without
 * `updated_at` give null, and broken `content` beside a good log becomes null instead of failing
 * the read.
 */
const CASES: [string, (http: HttpClient) => Promise<unknown>, answer: unknown, result: unknown][] = [
  [
    'POST P {"parent_id":null,"place":"private"}',
    (http) => page.createPage(http, async () => null, null, { place: 'private' }),
    { id: 7 },
    { id: '7' },
  ],
  [
    'PATCH P/a {"parent_id":"f","position":9007199254740991}',
    (http) => page.movePage(http, 'a', 'f', LAST_POSITION),
    undefined,
    undefined,
  ],
  ['PATCH P/a {"title":"計畫"}', (http) => page.renamePage(http, 'a', '計畫'), { updated_at: 'now' }, 'now'],
  [
    'PATCH P/a/settings {"wide_mode":true}',
    (http) => page.savePageSettings(http, 'a', { wide_mode: true }),
    {},
    null,
  ],
  ['POST P/a/archive', (http) => page.archivePage(http, 'a', looks), undefined, undefined],
  ['POST P/a/duplicate', (http) => page.duplicatePage(http, 'a', async () => null), { id: 'b' }, 'b'],
  ['PATCH P/a/lock', (http) => page.setLocked(http, 'a', true, looks), { locked: true }, undefined],
  ['PATCH P/a/favorite', (http) => page.setFavorite(http, 'a', false, looks), { favorite: false }, undefined],
  [
    'POST P/a/updates/seed-claim',
    (http) => page.claimPageSeed(http, 'a'),
    { retry_after: null, other: 1 },
    { retry_after: null },
  ],
  [
    'PUT P/a/content {"content":{"type":"doc"}}',
    (http) => page.savePageContent(http, 'a', doc),
    undefined,
    undefined,
  ],
  ['PUT P/a/slug {"slug":""}', (http) => page.savePageSlug(http, 'a', ''), { slug: null }, null],
  [
    'PUT P/a/public {"is_public":true}',
    (http) => page.savePagePublic(http, 'a', true),
    { is_public: true },
    true,
  ],
  [
    'POST P/a/files/import {"url":"x"}',
    (http) => page.importPageFile(http, 'a', 'x'),
    { url: 'y' },
    { url: 'y' },
  ],
  [
    'GET P/a/updates',
    (http) => page.readPageUpdates(http, 'a'),
    { data: ['AA=='], content: 'broken' },
    { updates: ['AA=='], content: null, remap: null, bodyWrittenOutside: false },
  ],
];

test.each(CASES)('%s', async (line, request, answer, result) => {
  const { http, sent } = siteAnswering(answer);
  expect(await request(http)).toEqual(result);
  // Comparing the whole list also proves that nothing was sent twice.
  expect(sent.map((each) => each.line)).toEqual([line]);
});

test('an update names the connection that sent it, if there is one', async () => {
  const { http, sent } = siteAnswering(undefined);
  await page.sendPageUpdate(http, 'a', 'AA==', '1.2');
  await page.sendPageUpdate(http, 'a', 'AA==', null);
  // `Headers.get` returns null for a header that is absent, so the second update was sent without
  // one.
  expect(sent.map(({ socketId }) => socketId)).toEqual(['1.2', null]);
});

test('a response without a log fails instead of counting as an empty page', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The content is valid here, so only the missing `data` can cause the failure, and the message
  // has to name it.
  await expect(page.readPageUpdates(siteAnswering({ content: doc }).http, 'a')).rejects.toThrow('data');
  warn.mockRestore();
});

test('reading the permissions of a page also returns the fields that only pages have', async () => {
  const own = { follows: true, parent_list: { title: '手冊', grants: [], moved: { private: [] } } };
  const lists = { places: [], grants: [], words: [], kinds: [], candidates: '', people: '' };
  const flags = { may_manage: true, may_change_owner: false, may_change_place: false };
  const { http, sent } = siteAnswering({ owner: null, place: null, ...lists, ...flags, ...own });
  const setFields = vi.fn();
  const address = page.pagePermissionsAddress('a');
  await permissionReadsWith(http, address, pagePermissionFieldsShape, setFields).readPermissions();
  expect(sent[0]?.line).toBe('GET P/a/permissions');
  // The answer has no `other_lists_lose`, so the shape fills in an empty record. The general
  // fields, such as `grants` and `may_manage`, are not passed on.
  expect(setFields).toHaveBeenCalledWith({ ...own, other_lists_lose: {} });
});

test('a remap is null unless both of its parts are objects with texts', () => {
  expect(duplicateRemapOf({ pages: { a: 'b' }, media: {} })).toEqual({ pages: { a: 'b' }, media: {} });
  // The last two have both parts, but one contains a number instead of a text and the other an
  // array instead of an object.
  for (const wrong of [null, [], { pages: {} }, { pages: { a: 1 }, media: {} }, { pages: [], media: {} }])
    expect(duplicateRemapOf(wrong)).toBeNull();
});
