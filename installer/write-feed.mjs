import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Writes the list that installed programs look for a newer version in. It names files of its own folder. */
export function writeFeed(path, { version, files }) {
  const listed = files.map((url) => {
    const content = readFileSync(join(dirname(path), url));
    return { url, sha512: createHash('sha512').update(content).digest('base64'), size: content.length };
  });
  const feed = { version, files: listed, releaseDate: new Date().toISOString() };
  // JSON is YAML too.
  // oxlint-disable-next-line velmora/indented-json -- the feed is small
  writeFileSync(path, JSON.stringify(feed, null, 2));
}
