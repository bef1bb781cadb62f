/*
 * Tests the live body of a page with editors in a browser against a test site. Each test makes one
 * page and draws it on one or more devices. It then holds, fails or releases requests to force a
 * certain order of events, so a hold must be set before the step that sends its request. The
 * checks compare the lines in the editor with what the site keeps: the updates, the cached copy,
 * and the mark of a body that was written outside. `poll` is used where a result arrives later by
 * itself.
 */
import { authorizeChannelEndpoint } from '@velmora/core/web/collab/channel-authorization';
import { bytesToBase64 } from '@velmora/core/text/base64';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { NO_CHILD_BLOCK_STEPS } from '@velmora/core/document/child-blocks/child-block-steps';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { createPage, duplicatePage, readPageUpdates } from '@velmora/core/document/page-requests';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { drawLivePage, type LivePageOptions } from '@velmora/test-kit/document/draw-live-page';
import { pageRow } from '@velmora/test-kit/document/page-records';
import { createEditorSetting } from '@velmora/test-kit/editor/draw-editor';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { type Device, openDevice } from '@velmora/test-kit/site/open-device';
import { describe, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import * as Y from 'yjs';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

/**
 * The app's own endpoint definitions are used to hold, fail and count requests, so the tests
 * follow a changed path.
 */
const { readUpdates, sendUpdate, saveContent, claimSeed, consumeRemap } = pageEndpoints;

/** A page that 林 and 陳 may edit. With `stored`, it has a copy but no updates, as if it was created by a workflow. */
async function openSiteWithPage(stored?: BodyDoc) {
  const setting = createEditorSetting();
  const lin = await openDevice();
  const { site } = lin;
  const id = await site.services.pages.make({
    personId: 'lin',
    projectId: SEEDED_PROJECTS.atrium,
    content: stored,
  });

  // Does not wait for the body, so that a test can type or close the page during the load. `open`
  // waits until the body is there.
  const draw = (device = lin, options?: LivePageOptions, pageId = id) =>
    drawLivePage(setting, device, pageId, options);
  async function open(device: Device = lin, options?: LivePageOptions, pageId = id) {
    const page = await draw(device, options, pageId);
    await page.loaded();
    return page;
  }

  return {
    ...setting,
    lin,
    site,
    id,
    draw,
    open,
    openChen: () => openDevice({ site, as: 'chen' }),
    rewriteOutside: (content: BodyDoc) => site.services.pages.rewrite(id, content),
    onSite: () => readPageUpdates(lin.http, id),
    copyText: async () => (await site.tables.page_cached_copies.get(id))?.content ?? '',
    // Refused requests count too. The tests with failing updates need this to see that a request
    // is repeated.
    count: async (endpoint: { method: string; path: string }) => (await site.askedFor(endpoint)).length,
    // Without `times`, the failure lasts until the returned function is called. The tests name
    // that function `mend`.
    failUpdates: (status = 503) =>
      site.disturb({ method: sendUpdate.method, path: sendUpdate.path, answer: { status } }),
  };
}

/**
 * `dispatchEvent` returns false when a listener cancels the event. So true means that something
 * unsaved makes the browser ask before the window closes.
 */
const holdsUnload = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

function hideWindow(): void {
  // An own property hides the one that `document` inherits. Deleting it after the test brings the
  // inherited one back, so the next test starts with a visible window.
  Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(document, 'visibilityState'));
  // Changing the property fires no event, so the event is sent by hand.
  document.dispatchEvent(new Event('visibilitychange'));
}

describe('writing together', () => {
  test("two people who open a new body at once see it once, and see each other's text and caret", async () => {
    const { site, draw, open, openChen, copyText } = await openSiteWithPage(bodyOf('第一段'));
    const chen = await openChen();
    // Both windows get the answer for a page without updates, so each has a reason to insert the
    // stored body. The result must still contain it once.
    const reads = await site.hold(readUpdates, { at: 'response', times: 2 });
    const [mine, theirs] = [await draw(), await draw(chen)];
    // The one member is the colleague. A window does not list its own person, as the empty list
    // after `mine.close()` shows.
    await expect.poll(() => mine.liveBody.getState().presence?.members()).toHaveLength(1);
    await reads.release();
    await Promise.all([mine.loaded(), theirs.loaded()]);

    // Key presses go to the focused element. The caret must be at the end, or the result would not
    // be 第一段abc.
    theirs.editor.view.focus();
    theirs.editor.commands.focus('end');
    await userEvent.keyboard('abc');
    await expect.poll(mine.lines).toEqual(['第一段abc']);
    await expect.poll(() => mine.editor.view.dom.textContent).toContain(chen.startUp.currentUser.name);
    mine.write('，好');
    await expect.poll(theirs.lines).toEqual(['第一段abc，好']);
    await expect.poll(copyText).toContain('第一段abc，好');

    await mine.close();
    await expect.poll(() => theirs.liveBody.getState().presence?.members()).toEqual([]);
    // A fresh load is built from what the site kept, so this would also show a body that was
    // stored twice.
    expect((await open()).lines()).toEqual(['第一段abc，好']);
  });

  test('text that is sent between reading the updates and joining the channel arrives', async () => {
    const { site, open, openChen } = await openSiteWithPage(bodyOf('原文'));
    const theirs = await open(await openChen());
    // Keeps the second window out of the channel after it has read the updates. Text that is sent
    // in this gap is neither in its read nor sent to it live.
    const joining = await site.hold(authorizeChannelEndpoint);
    const mine = await open();
    await joining.arrived();
    theirs.write('，好');
    await theirs.liveBody.flush();
    await joining.release();
    await expect.poll(mine.lines).toEqual(['原文，好']);
  });

  test('text that is sent while the updates are read or the socket is disconnected arrives', async () => {
    const { site, lin, draw, open, openChen } = await openSiteWithPage();
    const theirs = await open(await openChen());
    // The answer is held after the site has made it, so it lacks the text that is written below.
    // The window is already in the channel when 一 is sent.
    const read = await site.hold(readUpdates, { at: 'response' });
    const mine = await draw();
    await read.arrived();
    await expect.poll(() => mine.liveBody.getState().presence?.members()).toHaveLength(1);
    theirs.write('一');
    await theirs.liveBody.flush();
    await read.release();
    await expect.poll(mine.lines).toEqual(['一']);

    // The new joins are held, so 二 is sent while the window is not back in the channel. The window
    // must catch up once it has joined.
    const joins = await site.hold({ method: 'POST', path: '/broadcasting/auth' }, { times: 2 });
    await site.live.cut();
    (await lin.socket.ready()).resume();
    theirs.write('二');
    await theirs.liveBody.flush();
    await joins.release();
    await expect.poll(mine.lines).toEqual(['一二']);
  });

  test('undo and redo change both the copy and the updates', async () => {
    const { open, copyText } = await openSiteWithPage(bodyOf('原文'));
    const page = await open();
    page.editor.commands.clearContent();
    // The copy is read directly afterwards without polling, so `flush` must not end before the
    // copy is saved as well.
    await page.liveBody.flush();
    expect(await copyText()).not.toContain('原文');

    page.editor.commands.undo();
    await page.liveBody.flush();
    expect(await copyText()).toContain('原文');
    page.editor.commands.redo();
    await page.liveBody.flush();
    expect(await copyText()).not.toContain('原文');
  });

  test('a page that was rewritten outside the editor is no longer marked after it was opened, so that an agent can add updates', async () => {
    const { site, id, open, rewriteOutside, onSite } = await openSiteWithPage();
    await rewriteOutside(bodyOf('改寫'));
    const page = await open();
    // Nobody types here, so opening the page must be enough to take the mark off. The agent's line
    // is added only after that.
    await expect.poll(onSite).toMatchObject({ bodyWrittenOutside: false });
    await site.services.pages.append(id, ['下一句']);
    await expect.poll(page.lines).toEqual(['改寫', '下一句']);
  });

  test('a reader sees a page that has no updates yet, and sends nothing', async () => {
    const { lin, open, count } = await openSiteWithPage(bodyOf('只能看'));
    const page = await open(lin, { mayEdit: false });
    expect(page.lines()).toEqual(['只能看']);
    // Even a forced flush and a close must send nothing for a person who may not edit.
    await page.liveBody.flush();
    await page.close();
    expect([holdsUnload(), await count(sendUpdate), await count(saveContent)]).toEqual([false, 0, 0]);
  });
});

describe('typing before the body has loaded', () => {
  test('the stored body is added beside the typed text, and nothing is saved before', async () => {
    const { site, draw, open, count, copyText } = await openSiteWithPage(bodyOf('一', '二'));
    const read = await site.hold(readUpdates);
    const page = await draw();
    page.write('早');
    // It is awaited only after the release below, because the typed text may not be sent while the
    // read is held.
    const flushed = page.liveBody.flush();
    // Gives a save that comes too early the time to show up before the counts are compared with
    // zero.
    await nextFrames();
    expect([await count(sendUpdate), await count(saveContent), holdsUnload()]).toEqual([0, 0, true]);

    await read.release();
    await flushed;
    expect(await count(sendUpdate)).toBeGreaterThan(0);
    await expect.poll(copyText).toContain('早');
    expect(await copyText()).toContain('二');
    await page.close();
    // The place of the typed line is not fixed, so the lines are sorted. Exactly three lines show
    // that none was lost or inserted twice.
    expect((await open()).lines().toSorted()).toEqual(['一', '二', '早']);
  });

  test('the stored body and the typed text are both kept even if the page is closed before the body was read', async () => {
    const { site, draw, open, copyText } = await openSiteWithPage(bodyOf('一', '二'));
    const read = await site.hold(readUpdates);
    const page = await draw();
    await read.arrived();
    page.write('早');
    await page.close();
    // The page is closed, but its text still waits for the read. The window must therefore go on
    // asking until that text is saved.
    expect(holdsUnload()).toBe(true);
    await read.release();
    await expect.poll(holdsUnload).toBe(false);
    await expect.poll(copyText).toContain('早');
    for (const line of ['一', '二']) expect(await copyText()).toContain(line);
    expect((await open()).lines().toSorted()).toEqual(['一', '二', '早']);
  });

  test('when an agent rewrites the page, the updates are replaced, but text that was typed while it loaded stays', async () => {
    const { site, draw, open, rewriteOutside, onSite } = await openSiteWithPage();
    // Gives the page updates of its own, so that the agent's version has something to replace.
    const before = await open();
    before.write('舊的');
    await before.liveBody.flush();
    await before.close();
    await rewriteOutside(bodyOf('改寫'));

    // Two holds split the load into steps. After the read, the page can know of the rewrite, but
    // it may not insert the new version before its claim is answered.
    const [read, claim] = [await site.hold(readUpdates), await site.hold(claimSeed)];
    const page = await draw();
    page.write('早');
    await read.release();
    await claim.arrived();
    // A flush in the middle of the claim must not send the early text. The site still has to hold
    // exactly the agent's body, with its mark.
    await page.liveBody.flush();
    expect(await onSite()).toMatchObject({ bodyWrittenOutside: true, content: bodyOf('改寫') });

    await claim.release();
    await page.loaded();
    // 舊的 is gone because the new version replaced it, while 早 was typed in this window and stays
    // as its own line.
    expect(page.lines()).toEqual(['改寫', '早']);
    await expect.poll(onSite).toMatchObject({ bodyWrittenOutside: false, content: bodyOf('改寫', '早') });
  });

  test('a new version appears once, even if somebody types while it is being applied', async () => {
    const { site, draw, rewriteOutside, onSite } = await openSiteWithPage();
    await rewriteOutside(bodyOf('改寫'));
    const claim = await site.hold(claimSeed);
    const page = await draw();
    await claim.arrived();
    // Typed after the read, while the claim is on its way. This text ends up in the line of the
    // new version, whereas text typed before the read became a line of its own in the test above.
    page.write('，早');
    await claim.release();
    await expect.poll(onSite).toMatchObject({ bodyWrittenOutside: false, content: bodyOf('改寫，早') });
    expect(page.lines()).toEqual(['改寫，早']);
  });
});

describe('when requests fail', () => {
  test('the page says that its text is not saved and asks before closing, and the copy never contains more than the updates', async () => {
    const { open, failUpdates, count, copyText, expectError } = await openSiteWithPage();
    const page = await open();
    const mend = await failUpdates();
    page.write('還沒存');
    // A second request shows that a refused update is sent again without another edit.
    await expect.poll(() => count(sendUpdate)).toBeGreaterThan(1);
    await expectError('Failed to save an update');
    // No copy may be sent yet. It would contain 還沒存, which the updates on the site do not have.
    expect([page.saveFails(), holdsUnload(), await count(saveContent)]).toEqual([true, true, 0]);

    await mend();
    // Lets the wait before the next attempt pass, now that the site answers again.
    await passTime(10_000);
    await expect.poll(copyText).toContain('還沒存');
    expect({ saveFails: page.saveFails(), holdsUnload: holdsUnload() }).toEqual({
      saveFails: false,
      holdsUnload: false,
    });
  });

  test('the text is saved after the page was closed', async () => {
    const { open, openChen, failUpdates, copyText, count } = await openSiteWithPage();
    const [page, theirs] = [await open(), await open(await openChen())];
    const mend = await failUpdates();
    // Time stands still, so no timed repeat can raise the count above the one request that is
    // expected here.
    stopTime();
    page.write('十行字');
    await page.close();
    await expect.poll(() => count(sendUpdate)).toBe(1);
    expect(holdsUnload()).toBe(true);

    await mend();
    await passTime(10_000);
    // The colleague gets the text from a page that is already closed, so the repeat does not
    // depend on the page being open.
    await expect.poll(theirs.lines).toEqual(['十行字']);
    await expect.poll(copyText).toContain('十行字');
    await expect.poll(holdsUnload).toBe(false);
  });

  test('a copy that is saved late contains what a colleague wrote meanwhile', async () => {
    const { open, openChen, failUpdates, copyText, count } = await openSiteWithPage(bodyOf('原文'));
    const [page, theirs] = [await open(), await open(await openChen())];
    // Both windows first send what opening the page gave them to save. Otherwise those requests
    // would be mixed with the failing ones that are counted from `sent`.
    await Promise.all([page.liveBody.flush(), theirs.liveBody.flush()]);
    const [sent, mend] = [await count(sendUpdate), await failUpdates()];
    page.write('斷線');
    await page.close();
    // Waits for at least three more requests, so the update has been repeated several times before
    // the site answers again.
    await expect.poll(() => count(sendUpdate)).toBeGreaterThan(sent + 2);
    await mend();
    await passTime(10_000);
    theirs.write('同事');
    await theirs.liveBody.flush();
    expect(await copyText()).toContain('同事');
    await expect.poll(holdsUnload).toBe(false);
    // The late copy must not drop the colleague's word. Both wrote at the same place without
    // seeing each other's text, so either order is right, but both words must be there.
    expect(await copyText()).toMatch(/斷線同事|同事斷線/);
  });

  test('a line of an agent that the person deletes is deleted in the copy too, which the share page shows', async () => {
    const { site, id, open } = await openSiteWithPage(bodyOf('原文'));
    const page = await open();
    page.write('。');
    await page.liveBody.flush();
    await site.services.pages.append(id, ['成本 320 元']);
    await expect.poll(page.lines).toEqual(['原文。', '成本 320 元']);
    const { doc } = page.editor.state;
    // Starts right behind the first block. A node's size is its text plus two for its edges, so
    // 原文。 gives 3 + 2 = 5. The agent's line has 8 characters, so the range runs from 5 to 5 + 8 +
    // 2 = 15.
    page.editor.commands.deleteRange({ from: doc.firstChild!.nodeSize, to: doc.content.size });
    await page.liveBody.flush();
    await expect.poll(() => site.services.pages.cachedLines(id)).toEqual(['原文。']);
  });

  test('a copy that could not be saved is saved without another edit', async () => {
    const { site, open, copyText, expectError } = await openSiteWithPage();
    const page = await open();
    // Only the first copy is refused. No edit follows, so the page must send the second one by
    // itself.
    await site.disturb({ method: 'PUT', path: saveContent.path, answer: { status: 500 }, times: 1 });
    page.write('一');
    await page.liveBody.flush();
    await expectError('Failed to save the cached copy');
    await expect.poll(copyText).toContain('一');
  });

  test('copies that were saved while the windows were disconnected are corrected when they are connected again', async () => {
    const { site, lin, open, openChen, copyText } = await openSiteWithPage(bodyOf('原文'));
    const chen = await openChen();
    const [mine, theirs] = [await open(), await open(chen)];
    for (const { liveBody } of [mine, theirs])
      await expect.poll(() => liveBody.getState().presence?.members()).toHaveLength(1);
    // The first copy of a window includes what it may have missed before it joined the channel. So both windows save
    // one before the connection is cut.
    mine.write('甲');
    await mine.liveBody.flush();
    await expect.poll(theirs.lines).toEqual(['原文甲']);
    theirs.write('乙');
    await theirs.liveBody.flush();
    await expect.poll(mine.lines).toEqual(['原文甲乙']);

    // Keeps both windows out of the channel, so that each saves a copy without the other's new
    // line.
    const joins = await site.hold({ method: 'POST', path: '/broadcasting/auth' }, { times: 4 });
    await site.live.cut();
    for (const device of [lin, chen]) (await device.socket.ready()).resume();
    mine.write('一');
    await mine.liveBody.flush();
    theirs.write('二');
    await theirs.liveBody.flush();
    // The last copy comes from the colleague's window, which has not seen 一. Without this check,
    // the test would also pass if there had been nothing to correct.
    expect(await copyText()).not.toContain('一');
    await joins.release();
    await expect.poll(copyText).toMatch(/一二|二一/);
  });

  test('a page that is opened again shows its unsaved text, and the text appears once', async () => {
    const { open, openChen, failUpdates, copyText, expectError } = await openSiteWithPage(bodyOf('原文'));
    const mend = await failUpdates();
    // Updates already fail when the page is opened, so the site stores neither the inserted body
    // nor the typed text.
    const first = await open();
    first.write('，一');
    await first.close();

    const second = await open();
    // The site has no update with ，一, so the second page can only have it from the unsent changes
    // of the first.
    expect(second.lines()).toEqual(['原文，一']);
    second.write('，二');
    await expectError('Failed to save an update');
    await mend();
    await passTime(10_000);
    await expect.poll(holdsUnload).toBe(false);
    await expect.poll(copyText).toContain('原文，一，二');
    // The colleague's device has none of those unsent changes. It shows what the site really
    // stored, with each part once.
    expect((await open(await openChen())).lines()).toEqual(['原文，一，二']);
  });

  test('a new version is not applied a second time over the text typed since', async () => {
    const { site, id, open, rewriteOutside, onSite, expectError } = await openSiteWithPage();
    await rewriteOutside(bodyOf('改寫'));
    // Only the copies fail. The updates with the new version are stored, but the mark stays on,
    // because saving a copy is what takes it off.
    const mend = await site.disturb({ method: 'PUT', path: saveContent.path, answer: { status: 503 } });
    const first = await open();
    first.write('，我的');
    await first.liveBody.flush();
    await expectError('Failed to save the cached copy');
    await first.close();
    // Only one window may insert the new version, until its claim expires. That has happened here, so another window
    // could insert it too.
    await site.tables.seedClaims.remove(id);

    // The mark is on and the claim is free, so both invite a second insertion. The page must see
    // from the stored updates that 改寫 is already in them.
    expect((await open()).lines()).toEqual(['改寫，我的']);
    await mend();
    await passTime(10_000);
    await expect.poll(onSite).toMatchObject({ bodyWrittenOutside: false });
    await expect.poll(holdsUnload).toBe(false);
  });

  test('a request that fails just after the page was closed is repeated', async () => {
    const { site, open, onSite, expectError } = await openSiteWithPage();
    const page = await open();
    await site.disturb({
      method: 'POST',
      path: sendUpdate.path,
      answer: { status: 500 },
      times: 1,
    });
    // The request stays on its way while the page closes, so its failure arrives when the page is
    // gone.
    const held = await site.hold(sendUpdate);
    page.write('路上');
    void page.liveBody.flush();
    await held.arrived();
    await page.close();
    await held.release();
    await expectError('Failed to save an update');
    // The refused request stored nothing and its repeat stored the update, which makes one and not
    // two.
    await expect.poll(async () => (await onSite()).updates).toHaveLength(1);
  });

  test('the remap of a copied page is only deleted when its new links are saved', async () => {
    const { site, lin, id, open, failUpdates, count, expectError } = await openSiteWithPage();
    const child = await createPage(lin.http, async () => null, id);
    const original = await open();
    // The link has to be stored before the page is copied, so that the copy has a link to remap.
    original.editor.commands.insertContent({ type: 'pageLink', attrs: { pageId: child.id } });
    await original.liveBody.flush();
    const copyId = await duplicatePage(lin.http, id, async () => null);

    const mend = await failUpdates();
    const copy = await open(lin, {}, copyId);
    // The copied page has its own child page. Its link must lead there and no longer to the child
    // of the original.
    const [childCopy] = await site.tables.document_pages.where({ parent_id: copyId });
    expect(copy.editor.getJSON().content[0]).toMatchObject({
      content: [{ attrs: { pageId: childCopy!.id } }],
    });
    await expectError('Failed to save an update');
    // The new links are shown but not stored yet. If the remap were deleted now and the window
    // closed, the stored text would still have the old links, with nothing left to correct them.
    expect(await count(consumeRemap)).toBe(0);
    await mend();
    await passTime(10_000);
    await expect.poll(() => count(consumeRemap)).toBe(1);
  });
});

describe('a new version that was written outside the editor', () => {
  async function openRewritten(lines = ['改寫']) {
    const world = await openSiteWithPage(bodyOf('舊的'));
    const before = await world.open();
    await before.liveBody.flush();
    await before.close();
    // Read before the rewrite, because a test below needs the updates of a page that knows nothing
    // of the new version.
    const { updates } = await world.onSite();
    await world.rewriteOutside(bodyOf(...lines));
    return { ...world, updates };
  }

  test.each(['its claim failed', 'the updates came from the device, because the site did not respond'])(
    'is applied before the first copy is saved, followed by the typed text, when %s',
    async (cause) => {
      const { site, lin, updates, open, onSite, expectError } = await openRewritten();
      // The answer of a device that missed the rewrite: it has the old updates and no mark. Only
      // `readSite` below can tell the page about the new version.
      const standIn = { updates, content: null, remap: null, bodyWrittenOutside: false, standsIn: true };
      const claimFails = cause === 'its claim failed';
      if (claimFails)
        await site.disturb({ method: 'POST', path: claimSeed.path, answer: { status: 500 }, times: 1 });
      const body = { load: async () => standIn, readSite: onSite, follow: () => () => {} };
      const page = await open(lin, claimFails ? {} : { body });
      if (claimFails) await expectError('Failed to claim the seed of the body');

      page.write('，我的');
      await page.liveBody.flush();
      // In both cases the old line is already shown when the person types, so the typed text stays
      // with it. The new version is put in front instead of replacing it.
      expect(page.lines()).toEqual(['改寫', '舊的，我的']);
      expect(await onSite()).toMatchObject({
        bodyWrittenOutside: false,
        content: bodyOf('改寫', '舊的，我的'),
      });
      await page.close();
      expect((await open()).lines()).toEqual(['改寫', '舊的，我的']);
    },
  );

  test('appears once if its first window could not send it before another one applied it too', async () => {
    const { site, id, open, openChen } = await openRewritten();
    // Holds only the first update, which is the one with the new version. The colleague's updates
    // are not held.
    const held = await site.hold(sendUpdate, { times: 1 });
    const mine = await open();
    await held.arrived();
    // Time stands still, because on a slow computer the typed text would otherwise be sent before the colleague
    // opens the page.
    stopTime();
    mine.write('，我的');
    // The claim of the first window has expired, so another window may insert the new version too.
    await site.tables.seedClaims.remove(id);
    const theirs = await open(await openChen());
    expect(theirs.lines()).toEqual(['改寫']);
    theirs.write('，同事的');
    await theirs.liveBody.flush();
    // Only now does the first window's insertion of the same version reach the site, after the
    // colleague has inserted it and written in it.
    await held.release();
    await mine.liveBody.flush();

    // The order of the two typed texts is open, but 改寫 may appear only once, at the start.
    await expect.poll(() => theirs.lines().join('')).toMatch(/^改寫(，我的，同事的|，同事的，我的)$/);
    await expect.poll(mine.lines).toEqual(theirs.lines());
  });

  test('is not applied again over the text typed since, even if its copy was never saved', async () => {
    // Covers a page whose old text the new version replaces, and a page that had no updates at all
    // before the rewrite.
    for (const first of ['舊的', null]) {
      const { site, id, lin, open, openChen, onSite, rewriteOutside, expectError } = await openSiteWithPage();
      if (first) await (await open()).close();
      if (first) await site.services.pages.append(id, [first]);
      await rewriteOutside(bodyOf('改寫'));
      const mend = await site.disturb({ method: 'PUT', path: saveContent.path, answer: { status: 503 } });
      const mine = await open(lin);
      mine.write('，我的');
      await mine.liveBody.flush();
      await expectError('Failed to save the cached copy');
      // The claim of the first window has expired, so another window may insert the new version too.
      await site.tables.seedClaims.remove(id);

      const theirs = await open(await openChen());
      expect(theirs.lines()).toEqual(['改寫，我的']);
      await mend();
      await expect.poll(onSite).toMatchObject({ bodyWrittenOutside: false, content: bodyOf('改寫，我的') });
      expect(mine.lines()).toEqual(['改寫，我的']);
    }
  });

  test('is not applied again if it was a restored version', async () => {
    const { site, id, open, openChen, rewriteOutside, expectError } = await openSiteWithPage(bodyOf('原文'));
    const mine = await open();
    await mine.liveBody.flush();
    // Set before the rewrite, so that the mark stays on after the restored version was shown and
    // its updates were sent.
    const mend = await site.disturb({ method: 'PUT', path: saveContent.path, answer: { status: 503 } });
    // The site gets the restored body first and the window shows it afterwards. To a window that
    // opens later, this looks like any other body written outside.
    await rewriteOutside(bodyOf('還原的'));
    mine.liveBody.showRestoredBody(bodyOf('還原的'));
    await expectError('Failed to save the cached copy');
    mine.write('，我的');
    await mine.liveBody.flush();

    const theirs = await open(await openChen());
    expect(theirs.lines()).toEqual(['還原的，我的']);
    await mend();
    await expect.poll(() => site.services.pages.cachedLines(id)).toEqual(['還原的，我的']);
    expect(theirs.lines()).toEqual(['還原的，我的']);
  });

  test('is replaced by a later version if it arrives after that, except for text written in it', async () => {
    const { site, id, lin, open, openChen, rewriteOutside } = await openRewritten(['改寫', '第二段']);
    const held = await site.hold(sendUpdate, { times: 1 });
    const mine = await open(lin);
    await held.arrived();
    // The later version is written while the earlier one is still on its way. The colleague
    // therefore opens a page whose updates do not contain the earlier version.
    await rewriteOutside(bodyOf('再改'));
    const theirs = await open(await openChen());
    expect(theirs.lines()).toEqual(['再改']);
    theirs.write('，同事的');
    await theirs.liveBody.flush();
    await held.release();

    // The first window showed 改寫 and 第二段. Nobody wrote in these lines, so both must go when the
    // later version arrives, also in the window that inserted them.
    await expect.poll(mine.lines).toEqual(['再改，同事的']);
    await expect.poll(theirs.lines).toEqual(['再改，同事的']);
    await expect.poll(() => site.services.pages.lines(id)).toEqual(['再改，同事的']);
  });

  test('is applied even if the same text was applied before, and links the child pages that are not archived', async () => {
    const { id, lin, open, onSite, rewriteOutside } = await openRewritten();
    const added: (readonly string[])[] = [];
    const children = {
      ...NO_CHILD_BLOCK_STEPS,
      // Only the page that is not archived may get a link, so each version must ask for `live`
      // alone.
      pages: () => [
        pageRow('live', { parent_id: id }),
        pageRow('put away', { parent_id: id, archived: true }),
      ],
      // Records the ids of each call and returns them, so the order and the number of calls can be
      // compared at the end.
      addBlocksFor: (ids: readonly string[]) => (added.push(ids), [...ids]),
    };
    // 改寫 comes back once after another version and once directly after itself. Comparing a new
    // version only by its text would take both for already applied.
    for (const words of ['改寫', '再改', '改寫', '改寫']) {
      await rewriteOutside(bodyOf(words));
      const page = await open(lin, { children });
      expect(page.lines()).toEqual([words]);
      page.write('，我的');
      await page.close();
      await expect
        .poll(onSite)
        .toMatchObject({ bodyWrittenOutside: false, content: bodyOf(`${words}，我的`) });
    }
    expect(added).toEqual([['live'], ['live'], ['live'], ['live']]);
  });

  test('appears once after a failed claim', async () => {
    const { site, open, rewriteOutside, onSite, expectError } = await openSiteWithPage();
    await rewriteOutside(bodyOf('改寫'));
    // The page has no updates here, unlike the failed claim above. So there is no old line, and
    // the typed text joins the new version.
    await site.disturb({ method: 'POST', path: claimSeed.path, answer: { status: 500 }, times: 1 });
    const page = await open();
    await expectError('Failed to claim the seed of the body');
    page.write('，我的');
    await page.liveBody.flush();
    expect(await onSite()).toMatchObject({ bodyWrittenOutside: false, content: bodyOf('改寫，我的') });
  });

  test('replaces the old one for a reader when a colleague applies it', async () => {
    const { lin, open, openChen, rewriteOutside, count } = await openSiteWithPage(bodyOf('舊的'));
    // A reader sends nothing, so this window cannot insert the new version itself. It has to wait
    // for the colleague's update and then drop 舊的.
    const mine = await open(lin, { mayEdit: false });
    await rewriteOutside(bodyOf('改寫'));
    const theirs = await open(await openChen());
    await theirs.liveBody.flush();
    await expect.poll(mine.lines).toEqual(['改寫']);
    theirs.write('，好');
    await expect.poll(mine.lines).toEqual(['改寫，好']);
    // The updates contain the new version, the note that its copy was saved, and the typed word.
    expect(await count(sendUpdate)).toBe(3);
  });

  test('does not open the page of a reader again if that already shows the same text', async () => {
    const { lin, open, openChen } = await openSiteWithPage(bodyOf('原文'));
    // The reader comes first, when there are no updates, and draws the stored body. The
    // colleague's updates then bring the same text a second time, which must not double it.
    const mine = await open(lin, { mayEdit: false });
    const theirs = await open(await openChen());
    theirs.editor.commands.insertContentAt(0, bodyOf('開頭').content!);
    await expect.poll(mine.lines).toEqual(['開頭', '原文']);
    // Opening the page again would replace the editor and destroy this one.
    expect(mine.editor.isDestroyed).toBe(false);
  });
});

test('a body that cannot be shown cannot be edited and saves no copy until it is restored', async () => {
  const { site, lin, id, open, onSite } = await openSiteWithPage(bodyOf('原文'));
  const page = await open();
  await page.liveBody.flush();
  const odd = new Y.Doc();
  // The text lies directly under the root, without a block around it. Yjs allows this, but the
  // editor's document has no place for it.
  odd.getXmlFragment('default').insert(0, [new Y.XmlText('裸字')]);
  const payload = bytesToBase64(Y.encodeStateAsUpdate(odd));
  // Sent straight to the endpoint, past the editor, which would not write such a body.
  await call(lin.http, sendUpdate, { params: { id }, body: { payload } });

  await expect.poll(() => page.liveBody.getState().isUndrawable).toBe(true);
  // Taken after the page has noticed the odd body. Any update or copy that is sent for the typed 字
  // would make the comparison below fail.
  const before = await onSite();
  page.write('字');
  await page.liveBody.flush();
  expect(await onSite()).toEqual(before);

  // A restored body replaces the odd one, and from then on typing is saved again, both in the copy
  // and in the updates.
  page.liveBody.showRestoredBody(bodyOf('還原的'));
  await expect.poll(page.lines).toEqual(['還原的']);
  page.write('，字');
  await expect.poll(onSite).toMatchObject({ content: bodyOf('還原的，字') });
  expect(await site.services.pages.lines(id)).toEqual(['還原的，字']);
});

describe('when the window is closed or hidden', () => {
  test('100 kB that were pasted just before the window is hidden are saved in the updates and in the copy', async () => {
    const { open, onSite, copyText } = await openSiteWithPage();
    const page = await open();
    // 字 takes three bytes in UTF-8, so this is 34 000 × 3 = 102 000 bytes.
    page.write('字'.repeat(34_000));
    expect(holdsUnload()).toBe(true);
    hideWindow();
    await expect.poll(async () => (await copyText()).length).toBeGreaterThan(34_000);
    // The whole paste must arrive as one update, not in parts or twice.
    expect((await onSite()).updates).toHaveLength(1);
    expect({ saveFails: page.saveFails(), holdsUnload: holdsUnload() }).toEqual({
      saveFails: false,
      holdsUnload: false,
    });
  });

  test('when a page is closed, it sends at once: the running update again, the newest one, and the copy', async () => {
    const { site, open, openChen, copyText } = await openSiteWithPage();
    const [page, theirs] = [await open(), await open(await openChen())];
    // This request gets no answer until the end of the test, like one that is lost when its page
    // closes.
    const diesWithThePage = await site.hold(sendUpdate);
    page.write('一');
    await diesWithThePage.arrived();
    page.write('二');
    // 二 is not stored yet, but the window does not ask, unlike with the long paste above. A text
    // this short is sent on `pagehide`.
    expect(holdsUnload()).toBe(false);

    window.dispatchEvent(new Event('pagehide'));
    // The first request is still held, so 一 can only arrive because it was sent again. Waiting for
    // that request would leave the colleague with nothing.
    await expect.poll(theirs.lines).toEqual(['一二']);
    await expect.poll(copyText).toContain('一二');
    // The first update now arrives after its repeat. Yjs ignores changes that it already has, so 一
    // is not doubled.
    await diesWithThePage.release();
  });
});
