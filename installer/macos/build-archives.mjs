import { execFileSync } from 'node:child_process';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { writeFeed } from '../write-feed.mjs';

/** Makes an archive of each packaged Mac program, to download and to update from, and the feed that names them. */
export function buildMacArchives({ programFolders, feedFolder, version }) {
  mkdirSync(feedFolder, { recursive: true });
  const files = programFolders.map((folder) => {
    // The self-updater knows the build for Apple's processors by the "arm64" in its name.
    const name = `Velmora-${version}-${folder.split('-').at(-1)}.zip`;
    const archive = join(feedFolder, name);
    // `zip` would otherwise add to an archive that is there.
    rmSync(archive, { force: true });
    execFileSync('zip', ['-qry', archive, 'Velmora.app'], { cwd: folder, stdio: 'inherit' });
    return name;
  });
  writeFeed(join(feedFolder, 'latest-mac.yml'), { version, files });
}
