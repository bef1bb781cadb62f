/*
 * Sends real HTTP requests to a practice site that is started afresh for each test, so a version
 * raised in one test does not carry over to the next.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type PracticeSite, startPracticeSite } from '../../practice-site';

let site: PracticeSite;
beforeEach(async () => {
  site = await startPracticeSite({ seeds: ['variables'] });
});
afterEach(() => site.close());

const change = async (personId: string, id: string, body: object) => {
  const response = await fetch(`${site.address}/variable/api/variables/${id}`, {
    method: 'PATCH',
    headers: {
      authorization: `Bearer ${site.tokens.signIn(personId).access_token}`,
      'content-type': 'application/json',
    },
    body: JSON.stringify(body),
  });
  return response.status;
};

test('only those with the right change a Variable, and only from its newest version', async () => {
  const renamed = { name: 'shopName', value: '山上書店', version: '0' };
  expect(await change('wu', 'shop-name', renamed)).toBe(403);
  // Someone else's private variable answers as if it did not exist, unlike the project variable
  // above, which gives a 403.
  expect(await change('chen', 'my-greeting', { ...renamed, name: 'greeting' })).toBe(404);
  expect(await change('lin', 'shop-name', renamed)).toBe(204);
  // The same request again: the stored version is now 1, so '0' is out of date.
  expect(await change('lin', 'shop-name', renamed)).toBe(409);
  // This version is out of date too, but the taken name is checked first.
  expect(await change('lin', 'shop-name', { ...renamed, name: 'largeOrder' })).toBe(422);
  expect(site.tables.variables.get('shop-name')!.value).toBe('山上書店');
});
