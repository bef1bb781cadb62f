import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';

/**
 * The files' contents by path. A path that ends with "/" is a folder, and a file whose content starts with "#!" is
 * executable.
 */
export type Files = Record<string, string | Uint8Array | { linkTo: string }>;

/** Creates a folder that is deleted when the test ends, and returns its real path. */
export function temporaryFolder(files: Files = {}): string {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'velmora-test-')));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  writeFiles(folder, files);
  return folder;
}

export function writeFiles(folder: string, files: Files): void {
  for (const [name, content] of Object.entries(files)) {
    const path = join(folder, name);
    mkdirSync(name.endsWith('/') ? path : dirname(path), { recursive: true });
    if (name.endsWith('/')) continue;
    if (typeof content === 'string')
      writeFileSync(path, content, { mode: content.startsWith('#!') ? 0o755 : 0o644 });
    else if ('linkTo' in content) symlinkSync(content.linkTo, path);
    else writeFileSync(path, content);
  }
}
