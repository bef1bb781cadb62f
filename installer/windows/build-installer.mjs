import { spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from '../../scripts/run.mjs';
import { writeFeed } from '../write-feed.mjs';

/**
 * Makes the installer of a packaged Windows program, and the update feed that names it. Needs makensis. With
 * `signCommand`, the installer and the uninstaller inside it are signed.
 */
export function buildWindowsInstaller({ programFolder, feedFolder, version, signCommand }) {
  const name = `Velmora-${version}.exe`;
  mkdirSync(feedFolder, { recursive: true });
  const defines = {
    VERSION: version,
    PROGRAM_FOLDER: programFolder,
    OUTPUT: join(feedFolder, name),
    ICON: join(ROOT, 'packages/core/src/brand/program-icon.ico'),
    ...(signCommand && { SIGN: `"${process.execPath}" "${join(import.meta.dirname, 'sign.mjs')}"` }),
  };
  const settings = Object.entries(defines).map(([key, value]) => `-D${key}=${value}`);
  const { status, error } = spawnSync(
    'makensis',
    ['-V2', ...settings, join(ROOT, 'installer/windows/velmora.nsi')],
    { stdio: 'inherit', env: { ...process.env, VELMORA_SIGN_COMMAND: signCommand } },
  );
  if (status !== 0)
    throw new Error(`makensis did not make the installer${error ? `: ${error.message}` : '.'}`);
  writeFeed(join(feedFolder, 'latest.yml'), { version, files: [name] });
}
