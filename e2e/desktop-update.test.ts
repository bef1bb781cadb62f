import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { type PracticeSite, startPracticeSite } from '../practice-site/src/practice-site';
import type { SelfUpdater, UpdateDownload } from '../src/main/updates/self-updater';
import { type RunningProgram, runProgram } from './program/running-program';

let site: PracticeSite;
beforeAll(async () => void (site = await startPracticeSite()));
afterAll(() => site.close());

describe('a newer build on Windows', () => {
  /** An installer that notes its starts, and says that it has prepared the build. */
  const INSTALLER = '#!/bin/sh\necho "$@" >> "$0.runs"\nexit 20\n';
  let folder: string;
  let endDisturbances: (() => void)[];
  let program: RunningProgram;
  const file = () => join(folder, 'Velmora-9.0.0.exe');

  beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'velmora-update-'))));
  afterEach(async () => {
    for (const end of endDisturbances) end();
    await program.remove();
    await rm(folder, { recursive: true });
  });

  /** Reads the site's feed, as the installed program's self-updater does. */
  async function smallUpdater(): Promise<SelfUpdater> {
    let feed = '';
    let downloaded: (download: UpdateDownload) => void = () => {};
    return {
      configure: ({ feedAddress }) => void (feed = feedAddress),
      async check() {
        const { version, sha512 } = (await (await fetch(`${feed}/latest.yml`)).json()) as Record<
          string,
          string
        >;
        const build = await fetch(`${feed}/Velmora-${version}.exe`);
        await writeFile(file(), Buffer.from(await build.arrayBuffer()), { mode: 0o755 });
        downloaded({ version: version!, file: file(), sha512 });
        return { version: version! };
      },
      onDownloaded: (listener) => ((downloaded = listener), () => {}),
      onError: () => () => {},
      quitAndInstall: () => {},
    };
  }

  async function runWithFeedOf(installer: string) {
    const sha512 = createHash('sha512').update(INSTALLER).digest('base64');
    const served = {
      'latest.yml': JSON.stringify({ version: '9.0.0', sha512 }),
      'Velmora-9.0.0.exe': installer,
    };
    endDisturbances = Object.entries(served).map(([name, text]) =>
      site.disturb({ path: `/download/desktop/windows/${name}`, answer: { text } }),
    );
    program = await runProgram({
      siteAddress: site.address,
      system: 'windows',
      packaged: true,
      // A build is only prepared where the person may write.
      executablePath: join(folder, 'Velmora.exe'),
      selfUpdater: smallUpdater,
    });
    return program;
  }
  const readyUpdate = () => velmoraDesktop.updates.readyUpdate();

  test('is announced to the pages, waits while a window stays open, and is installed when that one closes', async () => {
    const { firstPage, nextPage, windows, controls, ended } = await runWithFeedOf(INSTALLER);
    await expect.poll(() => firstPage.evaluate(readyUpdate)).toEqual({ version: '9.0.0', way: 'prepared' });

    const opening = nextPage();
    await firstPage.evaluate(() => velmoraDesktop.programWindows.openAnother());
    const second = await opening;
    await second.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault()));

    controls.boxes.answerNext('取消');
    await firstPage.evaluate(() => void velmoraDesktop.updates.restartNow());
    await expect.poll(() => [controls.boxes.asked.length, windows.length]).toEqual([1, 1]);
    expect(await second.evaluate(readyUpdate)).not.toBeNull();

    controls.boxes.answerNext('離開');
    windows[0]!.close();
    expect(await ended).toBe(0);
    const runs = () => readFileSync(`${file()}.runs`, 'utf8');
    await expect.poll(runs).toBe(`--prepare-update /S\n--switch-update --wait-pid=${process.pid}\n`);
  });

  test('is dropped when one byte of it has changed', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { firstPage } = await runWithFeedOf(INSTALLER.replace('20', '21'));
    await expect.poll(() => existsSync(file())).toBe(false);
    expect(warn.mock.calls).toEqual([['The downloaded Desktop Update is damaged and was dropped.']]);
    expect(await firstPage.evaluate(readyUpdate)).toBeNull();
    warn.mockRestore();
  });
});
