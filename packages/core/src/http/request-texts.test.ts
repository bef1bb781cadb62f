/*
 * Checks how nested parameters become a query string, and how the answer that asks an outdated
 * build to update is read from a body and made on the device.
 */
import { expect, test } from 'vitest';
import { bracketQuery } from './bracket-query';
import {
  fallbackUpdateRequiredAnswer,
  readUpdateRequiredAnswer,
  updateRequiredResponse,
} from './update-required';

test.each([
  [{ ids: [1, null, 2], ' page ': 3, none: null }, '?ids[]=1&ids[]=2&page=3'],
  [{ 'ids[]': [true] }, '?ids[]=true'],
  [{ scope: { ids: [1, 2] }, rows: [{ id: 'a b' }] }, '?scope[ids][0]=1&scope[ids][1]=2&rows[0][id]=a+b'],
  [{ from: new Date(0) }, '?from=1970-01-01T00:00:00.000Z'],
  [{ ids: [], gone: undefined }, ''],
])('the query for %o', (params, query) => {
  // The query is compared decoded, so the cases can show brackets and colons plainly. Decoding
  // leaves `+` alone, so `a b` appears as `a+b`.
  expect(decodeURIComponent(bracketQuery(params))).toBe(query);
});

test('the response for an outdated build is read, with a default if it is broken, and can also be made on the device', async () => {
  const download = 'https://site/download';
  const read = (body: unknown) =>
    readUpdateRequiredAnswer(typeof body === 'string' ? body : JSON.stringify(body), download);
  const answer = { message: '請更新', updateUrl: 'https://elsewhere', minimumBuild: 30 };
  expect(read(answer)).toEqual(answer);
  // An empty message is kept, while a blank address and a number given as text become null.
  expect(read({ message: '', updateUrl: ' ', minimumBuild: '30' })).toEqual({
    message: '',
    updateUrl: null,
    minimumBuild: null,
  });
  // Without a text `message`, nothing of the body is used.
  for (const body of ['<html>', 'null', '"text"', { message: 7 }])
    expect(read(body)).toEqual(fallbackUpdateRequiredAnswer(download));

  const response = updateRequiredResponse(answer);
  expect([response.status, await response.json()]).toEqual([426, answer]);
});
