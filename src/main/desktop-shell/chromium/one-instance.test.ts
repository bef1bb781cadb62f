import { readFileSync, statSync } from 'node:fs';
import { createConnection } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';
import { temporaryFolder } from '../../work-folder/testing/temporary-folder';
import { announceToRunningProgram, createOneInstance } from './one-instance';

const SOCKET = /@(velmora-[\da-f]+)/g;
const openSockets = () =>
  Array.from(readFileSync('/proc/net/unix', 'utf8').matchAll(SOCKET), ([, name]) => name!);

it.runIf(process.platform === 'linux')(
  'a later start learns where the running program can be used, but other users of the computer do not',
  async () => {
    const folder = temporaryFolder();
    const others = openSockets();
    const about = { startedIn: '/here', address: 'http://127.0.0.1:1/secret/' };
    const instance = createOneInstance(
      folder,
      () => {},
      () => about,
    );
    onTestFinished(instance.release);
    expect(instance.take()).toBe(true);
    expect(await announceToRunningProgram(folder)).toEqual(about);

    const [socket] = openSockets().filter((name) => !others.includes(name));
    expect(await text(createConnection(`\0${socket}`))).toBe('');
    expect(statSync(join(folder, 'running-program.json')).mode & 0o077).toBe(0);
  },
);
