import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createChromeProfile } from './chrome-profile';
import { deleteFormerBrowserData } from './former-browser-data';

let root: string;
beforeEach(async () => void (root = await mkdtemp(join(tmpdir(), 'velmora-profiles-'))));
afterEach(() => rm(root, { recursive: true }));

function makeProfile() {
  /** The content of the root folder each time Chrome was closed. */
  const closes: string[][] = [];
  const profile = createChromeProfile({
    root,
    closeChrome: async () => void closes.push(await readdir(root)),
    siteAddress: 'https://site.test',
    now: () => 1,
    newGuid: () => 'guid',
  });
  return { profile, closes };
}

test('there is no folder before a person signs in, nor for an invalid id', async () => {
  const { profile } = makeProfile();
  for (const id of ['..', 'a/b', 'a\\b', ''])
    await expect(profile.signedInAs(id)).rejects.toThrow('person id');
  await expect(profile.folder()).rejects.toThrow('before a person signs in');
});

test("when another person signs in, Chrome is closed and only the earlier person's folder is deleted", async () => {
  const { profile, closes } = makeProfile();
  await mkdir(join(root, '.other'));
  await writeFile(join(root, 'file'), '');
  await profile.signedInAs('lin');
  await profile.folder();
  await profile.signedInAs('lin');
  expect(closes).toEqual([]);

  const [, folder] = await Promise.all([profile.signedInAs('chen'), profile.folder()]);
  expect([folder, closes]).toEqual([join(root, 'chen'), [['.other', 'file', 'lin']]]);
  expect(await readdir(root)).toEqual(['.other', 'chen', 'file']);
});

test('a folder that the program had no time to delete is deleted at the next start', async () => {
  const { profile, closes } = makeProfile();
  await profile.signedInAs('lin');
  await mkdir(join(root, 'lin', 'Cookies'), { recursive: true });
  await profile.clear();
  expect([closes, await readdir(root)]).toEqual([[['lin', 'lin.clear']], []]);

  await mkdir(join(root, 'lin', 'Cookies'), { recursive: true });
  await writeFile(join(root, 'lin.clear'), '');
  await makeProfile().profile.signedInAs('lin');
  expect(await readdir(root)).toEqual([]);
});

test('a sign-out that goes on after a restart deletes the folder, although nobody is signed in yet', async () => {
  await mkdir(join(root, 'lin', 'Cookies'), { recursive: true });
  await makeProfile().profile.clear();
  expect(await readdir(root)).toEqual([]);
});

test("a new profile gets its bookmarks once, and keeps the person's settings except that the bookmarks bar is shown", async () => {
  const { profile } = makeProfile();
  await profile.signedInAs('lin');
  const inside = join(await profile.folder(), 'Default');
  const read = (name: string) => readFile(join(inside, name), 'utf8');
  const { children } = JSON.parse(await read('Bookmarks')).roots.bookmark_bar;
  expect(children[0]).toMatchObject({ id: '4', url: 'https://site.test/', date_added: '11644473600001000' });
  expect(children.at(-1)).toMatchObject({ id: '10', name: 'Google 日曆' });

  await writeFile(join(inside, 'Bookmarks'), 'their own');
  for (const [before, after] of [
    ['{"a":1,"bookmark_bar":{"b":2}}', '{"a":1,"bookmark_bar":{"b":2,"show_on_all_tabs":true}}'],
    ['[]', '[]'],
    ['{broken', '{broken'],
  ] as const) {
    await writeFile(join(inside, 'Preferences'), before);
    await profile.folder();
    expect([await read('Preferences'), await read('Bookmarks')]).toEqual([after, 'their own']);
  }
});

test("the former browser's data is deleted, and nothing else", async () => {
  const id = '0A1b2c3d-0000-4000-8000-0123456789ab';
  const stays = [`built-in-browser-${id}0`, `built-in-browser-${id.replace('A', 'g')}`, 'persist'];
  for (const name of [`built-in-browser-${id}`, ...stays]) {
    await mkdir(join(root, 'Partitions', name, 'Cache'), { recursive: true });
  }
  for (const name of [`built-in-browser-cookies-${id}.bin`, 'built-in-browser-people.json', 'sign-in.bin']) {
    await writeFile(join(root, name), '');
  }
  await deleteFormerBrowserData(root);
  expect([await readdir(root), await readdir(join(root, 'Partitions'))]).toEqual([
    ['Partitions', 'sign-in.bin'],
    stays,
  ]);
});
