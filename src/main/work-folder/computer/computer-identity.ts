import { readFile } from 'node:fs/promises';
import type { ComputerDescription } from '@velmora/core/platform/computer-description';
import { nullIfMissing } from '../../files/file-errors';
import { writeSmallFile } from '../../files/write-small-file';

/** Describes this installation of the program to the site. */
export interface ComputerIdentity {
  /** Fails only if the key can be neither read nor created. */
  describe(): Promise<ComputerDescription>;
}

export interface ComputerIdentityParts {
  readonly filePath: string;
  hostName(): string;
  randomKey(): string;
  kinds(): readonly string[];
  browserKinds?(): readonly string[];
  hasBrowser?(): Promise<boolean>;
  distributions?(): Promise<readonly string[]>;
  now?(): number;
}

const ASK_AGAIN_MS = 600_000;
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

export function createComputerIdentity(parts: ComputerIdentityParts): ComputerIdentity {
  const {
    browserKinds = () => [],
    hasBrowser = async () => true,
    distributions = async () => [],
    now = Date.now,
  } = parts;

  const key = keptUnlessFailed(async () => {
    const stored = (await readFile(parts.filePath, 'utf8').catch(nullIfMissing))?.trim();
    if (stored && UUID.test(stored)) return stored;
    const made = parts.randomKey();
    await writeSmallFile(parts.filePath, made);
    return made;
  });

  let hasWsl: Promise<boolean> | undefined;
  let askAgainAt = 0;
  /**
   * Looks again until WSL was found, because it may be installed later, or may not have responded on a busy computer.
   */
  function hasWslNow(): Promise<boolean> {
    if (hasWsl && now() < askAgainAt) return hasWsl;
    askAgainAt = Infinity;
    hasWsl = distributions().then(
      (names) => names.length > 0,
      () => false,
    );
    void hasWsl.then((has) => {
      if (!has) askAgainAt = now() + ASK_AGAIN_MS;
    });
    return hasWsl;
  }

  /** Looks each time, because Chrome may be installed while the program runs. */
  async function browserKindsNow(): Promise<readonly string[]> {
    const kinds = browserKinds();
    return kinds.length > 0 && (await hasBrowser().catch(() => false)) ? kinds : [];
  }

  return {
    async describe() {
      const [computerKey, wsl, inBrowser] = await Promise.all([key(), hasWslNow(), browserKindsNow()]);
      return {
        key: computerKey,
        name: parts.hostName(),
        kinds: parts.kinds(),
        abilities: [
          ...(wsl ? (['wsl'] as const) : []),
          ...(inBrowser.length > 0 ? (['browser'] as const) : []),
        ],
        browserKinds: inBrowser,
      };
    },
  };
}

/** Runs `read` at the first call and shares its result with all later ones. After a failure the next call reads again. */
function keptUnlessFailed<Value>(read: () => Promise<Value>): () => Promise<Value> {
  let kept: Promise<Value> | undefined;
  return () =>
    (kept ??= read().catch((error: unknown) => {
      kept = undefined;
      throw error;
    }));
}
