/*
 * Tests the sharing window of a row against a simulated site, from the hook's state down to the
 * stored row. `openWindow` seeds the site, signs in, opens the hook and waits until the permission
 * draft is ready; `told` records the callbacks in order, and `stored` reads the row from the site
 * again. The later tests patch the row behind the open window, to prove that a save writes only
 * what was changed in it.
 */
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { readViews } from '@velmora/core/table-view/view-requests';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { startRemoteSite } from '@velmora/test-kit/site/remote-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { useSitePages } from '../../platform/platform-context';
import { useRowShareWindow } from './use-row-share-window';

/** The dialog 分享與權限 for 林怡君's book 潮間帶, on the board 選書. */
async function openWindow(inherits = true) {
  const site = await startRemoteSite({ seeds: ['customData'] });
  const { http } = await signInOn(site, 'lin');
  const { id } = (await site.tables.customRows.find({ title: '潮間帶' }))!;
  // Patched before the row is read, so that the window starts with this value.
  await site.tables.customRows.patch(id, { inherits });
  const view = (await readViews(http, 'board')).data.find(({ name }) => name === '選書')!;
  const row = await readRow(http, id, view);
  const told: string[] = [];
  const { result } = await openHook(
    () =>
      useRowShareWindow({
        row,
        tableName: '書籍',
        view,
        sitePages: useSitePages(),
        isMounted: () => true,
        onChanged: () => told.push('changed'),
        onClose: () => told.push('closed'),
      }),
    { site },
  );
  await expect.poll(() => result.current.permission.draft.status).toBe('ready');
  return { site, id, view, told, result, stored: () => site.tables.customRows.get(id) };
}

test('a row uses the list of its table until its owner gives it its own, and can only be public after that', async () => {
  const { result, told, stored, id, view } = await openWindow();
  const { publicShare, link, permission } = result.current;
  expect({
    follows: publicShare.follows,
    mayChangePublic: publicShare.mayChangePublic,
    isChanged: permission.isChanged,
  }).toEqual({ follows: true, mayChangePublic: false, isChanged: false });
  expect(publicShare.publicNote).toContain('書籍');
  expect(link.linkFor(null)).toMatch(new RegExp(`^http.*/board-share/${view.id}/data/${id}$`));
  // While the row follows its table, the call must leave the stored row as it was.
  await publicShare.togglePublic(true);
  expect((await stored())!.isPublic).toBe(false);

  permission.follow.setFollows(false);
  await expect.poll(() => result.current.permission.isChanged).toBe(true);
  // Read from `result.current` again, because the `permission` taken above belongs to a render
  // before the change.
  expect(await result.current.permission.save()).toBe(true);
  expect([told, (await stored())!.inherits]).toEqual([['changed', 'closed'], false]);
});

test('a save without changes does not revert what another window has saved meanwhile', async () => {
  const { site, result, stored, id } = await openWindow();
  // The window was opened with `inherits` true and still holds that. If an unchanged save sent it,
  // the stored false would be overwritten.
  await site.tables.customRows.patch(id, { inherits: false });
  expect(await result.current.permission.save()).toBe(true);
  expect((await stored())!.inherits).toBe(false);
});

test.each([true, false])(
  'a new owner does not change which list the row uses, although another window has changed that (%s)',
  async (inherits) => {
    // The window opens with the opposite value. For true, it loads false, the other window then
    // stores true, and saving only the new owner must leave true in place.
    const { site, result, stored, id } = await openWindow(!inherits);
    await site.tables.customRows.patch(id, { inherits });
    result.current.permission.draftStore.getState().pickOwner({ id: 'wu', name: '吳家豪' });
    await expect.poll(() => result.current.permission.isChanged).toBe(true);
    expect(await result.current.permission.save()).toBe(true);
    expect(await stored()).toMatchObject({ inherits, ownerId: 'wu' });
  },
);
