/*
 * Runs the vault on real files in a temporary folder, with a reversible byte change as the
 * encryption and timers that a test moves by hand. Each test gets its own random path, so the
 * tests share only the parent folder, which is deleted at the end. Failures are provoked on the
 * disk itself: a folder blocks a write, or other bytes replace the sealed ones.
 */
import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { ShellSecrets } from '../desktop-shell/desktop-shell';
import { createTokenVault } from './token-vault';

let folder: string;
beforeAll(async () => void (folder = await mkdtemp(join(tmpdir(), 'velmora-vault-'))));
afterAll(() => rm(folder, { recursive: true }));

const MARK = 0x07;

function setUp(available = true) {
  // Neither of the two inner folders exists yet, so the first write has to create them.
  const filePath = join(folder, randomUUID(), 'data', 'sign-in.bin');
  const secrets: ShellSecrets = {
    available: async () => available,
    // XOR with the same byte undoes itself: `a` (0x61) becomes 0x3b, and 0x3b becomes `a` again.
    // The mark in front lets `unseal` reject other bytes, such as a text that starts with `d`
    // (0x64).
    seal: async (text) => Buffer.from([MARK, ...Buffer.from(text).map((byte) => byte ^ 0x5a)]),
    async unseal(bytes) {
      if (bytes[0] !== MARK) throw new Error('Sealed elsewhere.');
      return Buffer.from(bytes.subarray(1).map((byte) => byte ^ 0x5a)).toString();
    },
  };
  const timers = createHandTimers();
  return { filePath, secrets, timers, vault: createTokenVault(filePath, secrets, timers) };
}

describe('the token vault', () => {
  it('keeps a text that nobody else can read', async () => {
    const { filePath, vault } = setUp();
    expect(await vault.read()).toBeNull();
    await vault.write('{"accessToken":"first"}');
    // An interrupted write would leave such a file behind. It must neither be read as the sign-in
    // nor pass its wider mode 0644 on to the next file.
    writeFileSync(`${filePath}.writing`, 'half', { mode: 0o644 });
    expect(await vault.read()).toBe('{"accessToken":"first"}');
    await vault.write('{"accessToken":"second"}');
    expect(await vault.read()).toBe('{"accessToken":"second"}');
    expect(readFileSync(filePath, 'latin1')).not.toContain('accessToken');
    if (process.platform !== 'win32') expect(statSync(filePath).mode & 0o777).toBe(0o600);
    expect(existsSync(`${filePath}.writing`)).toBe(false);
    await vault.clear();
    await vault.clear();
    expect(await vault.read()).toBeNull();
  });

  it('carries out overlapping calls in the order of the calls', async () => {
    const { vault } = setUp();
    const long = 'x'.repeat(200_000);
    const [, , cleared] = await Promise.all([vault.write(long), vault.clear(), vault.read()]);
    expect(cleared).toBeNull();
    const [, , , last] = await Promise.all([
      vault.write(long),
      vault.clear(),
      vault.write('last'),
      vault.read(),
    ]);
    expect(last).toBe('last');
  });

  it('keeps what cannot be written to the disk, and writes it as soon as possible', async () => {
    const { filePath, vault, secrets, timers } = setUp();
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    // A new vault has no unwritten text in memory, so it shows only what the file holds.
    const onDisk = () => createTokenVault(filePath, secrets).read();
    await vault.write('first');
    mkdirSync(`${filePath}.writing`);
    await vault.write('second');
    // The read tries the write again, which fails a second time, and answers from memory.
    expect([await vault.read(), await onDisk()]).toEqual(['second', 'first']);
    await rm(`${filePath}.writing`, { recursive: true });
    // `read` must come first, since it writes the kept text that `onDisk` then finds.
    expect({ read: await vault.read(), onDisk: await onDisk() }).toEqual({
      read: 'second',
      onDisk: 'second',
    });

    // The text is written again even if nothing reads it, because the program may end before the next read.
    mkdirSync(`${filePath}.writing`);
    await vault.write('third');
    await rm(`${filePath}.writing`, { recursive: true });
    await timers.pass(60_000);
    // The timer starts the write without waiting for it, so the file is polled.
    await expect.poll(onDisk).toBe('third');

    await vault.clear();
    expect(await vault.read()).toBeNull();
    // The warnings come from the write of `second`, the read after it and the write of `third`.
    expect(warn).toHaveBeenCalledTimes(3);
    warn.mockRestore();
  });

  it('deletes what it cannot decrypt', async () => {
    const { filePath, vault } = setUp();
    await vault.write('text');
    writeFileSync(filePath, 'damaged');
    expect(await vault.read()).toBeNull();
    expect(existsSync(filePath)).toBe(false);
  });

  it('stores nothing if the system cannot encrypt', async () => {
    const { filePath, vault } = setUp(false);
    await expect(vault.write('text')).rejects.toThrow(
      'The operating system offers no encryption, so the sign-in is not kept.',
    );
    expect(existsSync(filePath)).toBe(false);
    await vault.clear();
  });
});
