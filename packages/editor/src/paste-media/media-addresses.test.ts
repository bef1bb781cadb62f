/*
 * Checks how media addresses are sorted, rewritten and turned into files. The first table compares
 * the address that a body keeps with the one it is loaded from, the second the kind of an address
 * with the decision to copy it. The last test gives the result of `nameFromUrl` to
 * `dataUriToFile`.
 */
import { expect, test } from 'vitest';
import { drawnMediaSrc, isImportableFileHref, mediaSource, ownMediaSrc } from './media-addresses';
import { dataUriToFile, nameFromUrl } from './pasted-files';

const SITE = 'https://site.example';

// `null` means that the address comes back unchanged, as for /storage/photo.png, which has no
// folder of digits.
test.each([
  [
    'https://old.example/storage/55/photo.png?v=2#top',
    '/storage/55/photo.png?v=2',
    `${SITE}/storage/55/photo.png?v=2`,
  ],
  [
    'https://old.example/media/a/55/conversions/b.png',
    '/media/a/55/conversions/b.png',
    `${SITE}/media/a/55/conversions/b.png`,
  ],
  ['/storage/55/photo.png', null, `${SITE}/storage/55/photo.png`],
  ['https://other.example/storage/photo.png', null, null],
  ['//other.example/storage/55/photo.png', null, null],
  ['data:/storage/55/a;base64,AA', null, null],
])('returns the stored address and the one to load for %s', (src, kept, drawn) => {
  expect([ownMediaSrc(src), drawnMediaSrc(src, (path) => SITE + path)]).toEqual([kept ?? src, drawn ?? src]);
});

// The ending comes from the path alone, in lower case: a.PDF?page=2 gives pdf, but a.pdf/pdf gives
// none.
test.each([
  ['', 'local', false],
  ['/a.pdf', 'local', false],
  [`${SITE}/a.pdf`, 'local', false],
  ['data:image/png;base64,AA', 'data', false],
  ['file:///C:/a.pdf', 'unusable', false],
  [`blob:${SITE}/1`, 'unusable', false],
  ['https://other.example/a.PDF?page=2', 'remote', true],
  ['https://other.example/a.png', 'remote', false],
  ['https://other.example/a.pdf/pdf', 'remote', false],
])('%s is %s, and is copied to the site as a file: %s', (address, kind, isFile) => {
  expect([mediaSource(address, SITE), isImportableFileHref(address, SITE)]).toEqual([kind, isFile]);
});

test('a data URL becomes a file with a name, unless it is invalid', async () => {
  const address = `data:image/png;base64,${btoa('abc')}`;
  const file = dataUriToFile(address, nameFromUrl(address))!;
  expect([file.name, file.type, await file.text()]).toEqual(['pasted.png', 'image/png', 'abc']);
  // The first address lacks the base64 marker, and `atob` throws on the %% of the second.
  expect(['data:image/png,abc', 'data:image/png;base64,%%'].map((each) => dataUriToFile(each, 'a'))).toEqual([
    null,
    null,
  ]);
  expect([`${SITE}/a/b.png?c`, `${SITE}/a/`].map(nameFromUrl)).toEqual(['b.png', 'pasted']);
});
