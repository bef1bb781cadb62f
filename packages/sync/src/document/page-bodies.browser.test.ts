/*
 * Runs page bodies against a test site with a connected device, to check when a body comes from
 * the device and when from the site. `send` and `putCopy` change the site, the sync brings the
 * change to the device, and `source().load()` then chooses between the two. `siteReads` counts the
 * requests for the body, which shows the choice even where both would return the same text.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { createPage, readPageUpdates, sendPageUpdate } from '@velmora/core/document/page-requests';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { expect, onTestFinished, test } from 'vitest';
import { createLocalPageBody } from './local-page-body';
import { openPageBodies } from './page-bodies';

/** Yjs updates that each delete one letter, of three different authors. */
const [FIRST, SECOND, THIRD] = ['AAEBAQAB', 'AAECAQAB', 'AAEDAQAB'] as const;

async function openBodies(otherNames: string[] = []) {
  const { site, http, documentStore } = await openDevice();
  await site.settings.otherNames(otherNames);
  const { id } = await createPage(http, async () => null, null, { place: 'private' });
  await documentStore.open('lin');
  await documentStore.connect('lin');
  const rows = documentStore.database();
  await rows.waitForFirstSync();

  const device = { online: true };
  const online = () => device.online;
  const readServer = (pageId: string) => readPageUpdates(http, pageId);
  const bodies = openPageBodies(documentStore, online, readServer);
  onTestFinished(bodies.stop);
  // These timers never end the wait for the sync. In the program, the body is requested from the site after 1.5
  // seconds, which may be too early on a busy computer.
  const timers = { after: () => () => {} };

  return {
    site,
    id,
    device,
    bodies,
    // Built directly, because `bodies.bodyOf` takes no timers and would use the system ones. It
    // shares `bodies.marks`, so the subscriptions are the same.
    source: () => createLocalPageBody({ rows, kept: bodies.marks, online, pageId: id, readServer, timers }),
    send: (payload: string) => sendPageUpdate(http, id, payload),
    putCopy: (text: string, writtenAt: string | null) =>
      site.tables.page_cached_copies.put({
        id,
        content: JSON.stringify(bodyOf(text)),
        body_written_at: writtenAt,
      }),
    siteReads: async () => (await site.askedFor(pageEndpoints.readUpdates)).length,
  };
}

test('a synced page is read from the device, updated from there, and can be opened without a connection', async () => {
  const { id, device, bodies, source, send, putCopy, siteReads } = await openBodies();
  await send(FIRST);
  await putCopy('第一版', null);
  device.online = false;
  // The page was not opened yet, so its body streams have no subscription and neither table has a
  // row for it.
  expect(await bodies.holdsBody(id)).toBe(false);
  expect(await bodies.bodyOf(id).load()).toMatchObject({ updates: [], content: null });

  device.online = true;
  const body = source();
  expect((await body.load()).updates).toEqual([FIRST]);
  const followed: string[] = [];
  // Following starts from the keys of the last load, so FIRST is not applied a second time.
  onTestFinished(body.follow((payload) => followed.push(payload)));
  await send(SECOND);
  await send(THIRD);
  await expect.poll(() => followed).toEqual([SECOND, THIRD]);

  device.online = false;
  expect(await bodies.holdsBody(id)).toBe(true);
  expect((await body.load()).updates).toEqual([FIRST, SECOND, THIRD]);
  expect(await siteReads()).toBe(0);
});

test('if the editor would begin with a write, the body is read from the site, although the device has one', async () => {
  const { site, id, bodies, source, send, putCopy } = await openBodies();
  await putCopy('第一版', null);
  // This has to come first, because `waitForBody` returns at once for a page without a
  // subscription.
  await bodies.marks.opened(id);
  await bodies.marks.waitForBody(id);

  // While the sync is held, the device keeps the first copy, so the second one can only come from
  // the site.
  await site.sync.hold();
  await send(FIRST);
  await putCopy('第二版', '2026-07-15T02:00:00Z');
  expect(await source().load()).toMatchObject({
    updates: [FIRST],
    content: bodyOf('第二版'),
    bodyWrittenOutside: true,
  });
  await site.sync.release();
});

// An unknown stream counts as synced but stays empty. One missing stream is enough to ask the
// site: without the first there are no updates, and without the second `content` is null.
test.for([
  { otherNames: ['page_body_updates', 'page_body_copy'] },
  { otherNames: ['page_body_updates'] },
  { otherNames: ['page_body_copy'] },
])('on a site without the streams $otherNames, the body is read from the site', async ({ otherNames }) => {
  const { source, send, putCopy } = await openBodies(otherNames);
  await send(FIRST);
  await putCopy('第一版', '2026-07-15T02:00:00Z');
  const whole = { updates: [FIRST], content: bodyOf('第一版'), bodyWrittenOutside: true };
  expect(await source().load()).toMatchObject(whole);
});

test('if the site is unavailable, the body on the device is used, but never after a refusal', async () => {
  const { site, id, source, send } = await openBodies();
  const { method, path } = pageEndpoints.readUpdates;
  await send(FIRST);
  // The copy is broken JSON, so its content is read as null and the site is asked although the
  // history has synced.
  await site.tables.page_cached_copies.put({ id, content: '{', body_written_at: '2026-07-15T02:00:00Z' });

  await site.disturb({ method, path, answer: { status: 503 }, times: 1 });
  // `bodyWrittenOutside` is false although `body_written_at` is set, because a body that stands in
  // for the site's must not make the editor insert that text again.
  expect(await source().load()).toEqual({
    updates: [FIRST],
    content: null,
    remap: null,
    bodyWrittenOutside: false,
    standsIn: true,
  });
  // A status below 500 is passed on, even though the device still holds the same body.
  await site.disturb({ method, path, answer: { status: 403 }, times: 1 });
  await expect(source().load()).rejects.toMatchObject({ status: 403 });
});
