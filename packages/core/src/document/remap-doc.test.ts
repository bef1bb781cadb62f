/*
 * Checks which references `remapDoc` replaces in a copied body, and that it leaves the given body
 * unchanged.
 */
import { expect, test } from 'vitest';
import type { BodyDoc } from './body-doc';
import { remapDoc } from './remap-doc';

/**
 * The picture's `pageId`, the file's `name` and the text link stay fixed, although the maps
 * contain their values. They must survive the replacement.
 */
const bodyWith = (pageId: string, address: string): BodyDoc => ({
  type: 'doc',
  content: [
    { type: 'paragraph', content: [{ type: 'pageLink', attrs: { pageId } }] },
    { type: 'image', attrs: { src: address, pageId: 'old' } },
    { type: 'file', attrs: { href: address, name: '/old.png' } },
    { type: 'text', text: 'x', marks: [{ type: 'link', attrs: { href: '/old.png' } }] },
  ],
});
const remap = { pages: { old: 'new' }, media: { '/old.png': '/new.png' } };

test('links to pages, pictures and files are replaced, and nothing else is', () => {
  const given = bodyWith('old', '/old.png');
  expect(remapDoc(given, remap)).toEqual({ json: bodyWith('new', '/new.png'), changed: true });
  expect(given).toEqual(bodyWith('old', '/old.png'));
});

test('ids that are also properties of every object, such as "constructor", are not replaced', () => {
  // Both maps inherit these names from `Object.prototype`, so a plain lookup would find functions
  // instead of no entry.
  const given = bodyWith('constructor', 'toString');
  expect(remapDoc(given, remap)).toEqual({ json: given, changed: false });
});
