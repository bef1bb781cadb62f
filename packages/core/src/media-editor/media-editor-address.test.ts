/*
 * Checks which tab a path shows and which address replaces it. A row holds the path, the tab and
 * the replacement, where null means no tab or no replacement.
 */
import { expect, test } from 'vitest';
import { readMediaEditorAddress, shownTabOf } from './media-editor-address';

test.each([
  ['/media-editor/video', 'video', null],
  ['/media-editor/video/', 'video', '/media-editor/video'],
  ['/media-editor', 'image', '/media-editor/image'],
  ['/media-editor/', 'image', '/media-editor/image'],
  ['/media-editor/Video', 'image', '/media-editor/image'],
  ['/media-editor/gallery', 'image', '/media-editor/image'],
  ['/media-editor/video/extra', 'image', '/media-editor/image'],
  ['/media-editor/material', 'asset', '/media-editor/asset'],
  ['/media-editor/material/', 'asset', '/media-editor/asset'],
  ['/media-editor/material/x', 'image', '/media-editor/image'],
  ['/document/x', null, null],
  ['media-editor/image', null, null],
  ['/media-editor-x', null, null],
])('%s shows the tab %s and is replaced by %s', (pathname, tab, to) => {
  const address = readMediaEditorAddress(pathname);
  // For a redirect, `shownTabOf` reads the new address in turn, so such a row has both a tab and a
  // replacement.
  expect([shownTabOf(address), address.kind === 'redirect' ? address.to : null]).toEqual([tab, to]);
});
