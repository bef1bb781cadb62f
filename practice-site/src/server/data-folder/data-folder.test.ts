/*
 * Checks what a data folder keeps when a site is closed, killed, started afresh, damaged or
 * started twice. Each test works in its own temporary root, and sites started with the same name
 * share a folder, so a second start stands for a restart. The messages meant for the person who
 * started the site are collected and checked as well.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startPracticeSite, type PracticeSiteOptions } from '../../practice-site';

function setUp() {
  const root = mkdtempSync(join(tmpdir(), 'velmora-site-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const said: string[] = [];
  const start = async ({ name = 'data', fresh = false, seeds = ['notifications'] as Seeds } = {}) => {
    const dataFolder = { path: join(root, name), fresh, say: (line: string) => void said.push(line) };
    const site = await startPracticeSite({ seeds, dataFolder });
    // Finish hooks run in reverse order, so sites are closed before the root is deleted. A site
    // that the test has already closed is closed again here, which doesn't save a second time.
    onTestFinished(() => site.close());
    return site;
  };
  return { root, said, start };
}
type Seeds = PracticeSiteOptions['seeds'];

test('rows, files and sign-ins survive a kill of the site, and no seed is planted twice', async () => {
  const { root, said, start } = setUp();
  const first = await start();
  const tokens = first.tokens.signIn('lin');
  // The id looks like a path out of the folder; files are stored under a hash of the id, so it
  // must stay harmless.
  const file = first.files.put('內容', { id: '../a', name: 'a.txt', type: 'text/plain' });
  first.tables.notifications.patch('n1', { title: 'changed' });
  // Saving happens on a timer after a write, so the test has to wait for the file before it copies
  // the folder.
  await expect.poll(() => readFileSync(join(root, 'data/tables.json'), 'utf8')).toContain('"changed"');
  expect(readFileSync(join(root, 'data/tables.json'), 'utf8')).not.toContain(tokens.refresh_token);

  // The copy is what a kill leaves behind.
  cpSync(join(root, 'data'), join(root, 'killed'), { recursive: true });
  await first.close();
  const second = await start({ name: 'killed' });
  expect(second.tables.notifications.get('n1')?.title).toBe('changed');
  expect(second.files.bytes(file.id)?.toString()).toBe('內容');
  expect(second.tokens.personOf(tokens.access_token)).toBe('lin');
  expect(
    second.tokens.renew({ refreshToken: tokens.refresh_token, clientId: 'velmora-desktop' }),
  ).not.toBeNull();
  // Any message would mean that the copy was taken for unreadable or in use.
  expect(said).toEqual([]);
});

test('a site with stored data plants the seeds that it lacks, and `fresh` deletes what was stored', async () => {
  const { root, start } = setUp();
  // Even without seeds the people are planted, so `lin` can sign in.
  const first = await start({ seeds: [] });
  const { access_token } = first.tokens.signIn('lin');
  first.files.put('x', { name: 'x', type: 'text/plain' });
  await first.close();

  const second = await start();
  expect(second.tables.notifications.all()).toHaveLength(3);
  expect(second.tokens.personOf(access_token)).toBe('lin');
  await second.close();

  expect((await start({ fresh: true })).tokens.personOf(access_token)).toBeNull();
  expect(readdirSync(join(root, 'data/files'))).toEqual([]);
});

// The first text is cut off and fails to parse; the second is valid JSON but has a number where a
// list of rows belongs.
test.each(['{"people": [', '{"people": 7}'])('a folder that holds %s is set aside as it is', async (text) => {
  const { root, said, start } = setUp();
  await (await start()).close();
  // Written after the close, which saves the tables and would overwrite it.
  writeFileSync(join(root, 'data/tables.json'), text);

  expect((await start()).tables.people.get('lin')).toBeDefined();
  const aside = readdirSync(root).find((name) => name !== 'data')!;
  expect(readFileSync(join(root, aside, 'tables.json'), 'utf8')).toBe(text);
  expect(said).toEqual([expect.stringContaining(aside)]);
});

test('a second site leaves a folder that is in use alone, even when told to begin anew', async () => {
  const { said, start } = setUp();
  const first = await start();
  const file = first.files.put('x', { name: 'x', type: 'text/plain' });
  // The check for another owner comes before `fresh` deletes anything, so the second site runs in
  // memory.
  await (await start({ fresh: true })).close();
  expect(first.files.bytes(file.id)?.toString()).toBe('x');
  expect(said).toEqual([expect.stringContaining('keeps nothing')]);
});
