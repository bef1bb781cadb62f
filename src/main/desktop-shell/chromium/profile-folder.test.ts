/*
 * Runs prepareProfileFolder on real paths inside a temporary folder that is made anew for each
 * test and removed afterwards. The first test looks at the permission bits. The second needs root,
 * because it gives files to other users and then checks which owners have changed.
 */
import { chown, lchown, mkdir, mkdtemp, rename, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isRoot, NOBODY, prepareProfileFolder } from './profile-folder';

let place: string;
beforeEach(async () => void (place = await mkdtemp(join(tmpdir(), 'velmora-profile-'))));
afterEach(() => rm(place, { recursive: true }));

const modeOf = async (path: string) => (await stat(path)).mode & 0o777;

test('the folder is closed to other users', async () => {
  const folder = join(place, 'profile');
  await prepareProfileFolder(folder);
  expect(await modeOf(folder)).toBe(0o700);
  // A later start finds the folder already there, so a second call must succeed too.
  await prepareProfileFolder(folder);
});

test.runIf(isRoot())(
  'if the program runs as root, it only changes the owner of files that it has created',
  async () => {
    const own = join(place, 'own');
    await writeFile(own, 'of root');
    const ownerOf = async (path: string) => (await stat(path)).uid;

    const folder = join(place, 'profile');
    await prepareProfileFolder(folder);
    expect(await ownerOf(join(folder, 'Default/Preferences'))).toBe(NOBODY);
    // Chromium may leave symbolic links in the folder.
    await rename(join(folder, 'Default/Preferences'), join(folder, 'before'));
    await symlink(own, join(folder, 'Default/Preferences'));
    // chown follows symbolic links, so a repeated chown of Preferences would give root's file to
    // NOBODY.
    await prepareProfileFolder(folder);
    expect(await ownerOf(own)).toBe(0);

    const others = join(place, 'others');
    await mkdir(others);
    await chown(others, 1, 1);
    const link = join(place, 'link');
    await symlink(place, link);
    // Changes the owner of the link itself. The link then passes the owner check and is refused
    // for not being a directory.
    await lchown(link, NOBODY, NOBODY);
    for (const planted of [others, link]) {
      await expect(prepareProfileFolder(planted)).rejects.toThrow('belongs to somebody else');
    }
    expect(await ownerOf(place)).toBe(0);
  },
);
