/*
 * Creates a design on a test site and looks it up again, with no designs listed as known. Having
 * no layer ids to compare, the search depends on the name.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { NEW_CANVAS } from './canvas-size';
import { createEditFile, findMadeDesign } from './edit-file-requests';

test('a design without layers is found by its name, whether the site keeps the blanks at its ends or not', async () => {
  const { http } = await openSite();
  const editor_data = { canvas: NEW_CANVAS, layers: [] };
  const { id } = await createEditFile(http, { name: '海報', editor_data });
  expect(await findMadeDesign(http, { name: '海報 ', editor_data }, [])).toMatchObject({ data: { id } });
  // A name that merely begins the same does not match.
  expect(await findMadeDesign(http, { name: '海報二', editor_data }, [])).toBeNull();
});
