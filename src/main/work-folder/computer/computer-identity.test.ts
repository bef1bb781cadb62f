/*
 * Describes a computer whose key file lies in a temporary folder and whose other properties are
 * replaced by the test. The tests check how the key is created, kept and repaired, and how long
 * the answers about WSL and the browser are reused.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../testing/temporary-folder';
import { type ComputerIdentityParts, createComputerIdentity } from './computer-identity';

const identityAt = (filePath: string, parts: Partial<ComputerIdentityParts> = {}) =>
  createComputerIdentity({
    filePath,
    hostName: () => 'desk',
    randomKey: randomUUID,
    kinds: () => [],
    ...parts,
  });

it('creates only one private key for two descriptions at the same time, and keeps it for the next start', async () => {
  const file = join(temporaryFolder(), 'data', 'computer-key.txt');
  const identity = identityAt(file);
  // Both calls begin before the key exists and must share one creation. The third key below comes
  // from a new identity, which can only know it from the file.
  const [first, second] = await Promise.all([identity.describe(), identity.describe()]);
  expect([second.key, readFileSync(file, 'utf8'), (await identityAt(file).describe()).key]).toEqual(
    Array(3).fill(first.key),
  );
  expect(statSync(file).mode & 0o777).toBe(0o600);
});

it('accepts a key with white space around it, and replaces an invalid one', async () => {
  const key = randomUUID();
  const folder = temporaryFolder({ good: `${key}\n`, bad: 'not a key' });
  expect((await identityAt(join(folder, 'good')).describe()).key).toBe(key);
  // The returned key must be the one now stored, or the next start would report another.
  expect((await identityAt(join(folder, 'bad')).describe()).key).toBe(
    readFileSync(join(folder, 'bad'), 'utf8'),
  );
});

it('creates no new key while the file cannot be read, and tries again at the next description', async () => {
  // A folder in place of the file makes reading fail with an error other than "missing", so no key
  // may be made.
  const file = join(temporaryFolder({ 'key/': '' }), 'key');
  const identity = identityAt(file);
  await expect(identity.describe()).rejects.toThrow('EISDIR');
  rmSync(file, { recursive: true });
  expect((await identity.describe()).key).toHaveLength(36);
});

it('looks for WSL until it is found, and for the browser each time', async () => {
  let listings = 0;
  let now = 0;
  let hasBrowser = () => Promise.reject<boolean>(new Error('No search.'));
  const identity = identityAt(join(temporaryFolder(), 'key'), {
    browserKinds: () => ['open'],
    hasBrowser: () => hasBrowser(),
    // Only the second listing finds anything. A third would lose WSL again, so the last check also
    // proves that none is made.
    distributions: async () => (++listings === 2 ? ['Ubuntu'] : []),
    now: () => now,
  });
  expect([await identity.describe(), await identity.describe()]).toMatchObject([
    { abilities: [] },
    { abilities: [] },
  ]);
  // The repeat is due at exactly 600,000, because the old answer holds only while the time is
  // below that.
  now += 600_000;
  expect(await identity.describe()).toMatchObject({ abilities: ['wsl'], browserKinds: [] });
  hasBrowser = async () => true;
  expect(await identity.describe()).toMatchObject({ abilities: ['wsl', 'browser'], browserKinds: ['open'] });
});
