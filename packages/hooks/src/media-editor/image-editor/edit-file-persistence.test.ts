/*
 * Tests how the image editor saves, restores and switches designs, against a simulated site whose
 * tables, delays and faults each test controls. Most tests follow one path: open a window and an
 * editor, draw layers, let the timers run, and compare the canvas with what the site has stored.
 * Windows share one storage map unless they are given another, which stands for a second device.
 * Requests are held or disturbed to place a drawing, a departure or another person's save at an
 * exact moment. The last two tests cover pictures that are opened in the editor.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { editFileEndpoints } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { IMAGE_EDITOR_DRAFT_KEY } from '@velmora/core/media-editor/image-editor-draft';
import { lateResults } from '@velmora/core/workspace/late-result';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import type { Toast } from '@velmora/core/workspace/toast';
import { openDesignWindow } from '@velmora/test-kit/media-editor/design-window';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, onTestFinished, test } from 'vitest';
import { createAssetStore } from '../asset/asset-store';
import { keepPictureOfDesign } from './keep-pictures';
import { openPictureInEditor } from './open-picture';

/**
 * Starts a site with two designs. `leave` answers the question whether to leave a canvas that
 * could not be saved, and the default is to stay.
 */
async function openDesigns({
  leave = () => false,
  leavesOut = 'nothing',
}: { leave?(): boolean; leavesOut?: 'nothing' | 'everything' } = {}) {
  const { site, http } = await openSite({ seeds: ['designs'], leavesOut });
  const storage = new Map<string, string>();
  // A window opened without an argument shares the storage of the others, so it finds their draft,
  // as after a restart on the same device.
  const openWindow = (device = storage) => openDesignWindow({ http, storage: device, leave });
  return {
    site,
    storage,
    openWindow,
    /** The layers that the site returns for a design. */
    onSite(id: string) {
      // Goes through the current version of the design, so a version that was saved but is not the
      // current one does not count here.
      const { currentVersionId } = site.tables.designs.get(id)!;
      return site.tables.designVersions.get(currentVersionId)!.data.layers.map((layer) => layer.id);
    },
    versionsOf: (id: string) => site.tables.designVersions.where({ designId: id }),
    ...watchConsoleErrors(),
  };
}

const MOUNTAINS = 'design-mountains';
const MARKET = 'design-market';

test('the first drawing creates one design, later saves add versions, and a design that was only opened is not saved', async () => {
  const { site, onSite, versionsOf, openWindow } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.settle();
  expect([site.tables.designs.all().length, window.draft()]).toEqual([2, null]);

  // Each drawing starts the wait for a save anew. 1800 ms pass in all, but never more than 900
  // after the latest drawing, so nothing has been requested yet.
  editor.draw('a');
  await window.timers.pass(900);
  editor.draw('b');
  await window.timers.pass(900);
  expect(site.askedFor(editFileEndpoints.create)).toEqual([]);
  await window.settle();
  const id = editor.state().currentFileId!;
  // Both drawings went into the one version that the design was created with.
  expect([onSite(id), versionsOf(id).length, window.draft()!.unsaved]).toEqual([['a', 'b'], 1, false]);

  // The response is held back, so the editor does not know yet how the save of 'c' ended when 'd'
  // is drawn.
  const held = site.hold(editFileEndpoints.update, { at: 'response' });
  editor.draw('c');
  await window.timers.pass(1000);
  await held.arrived();
  editor.draw('d');
  await window.timers.pass(2000);
  held.release();
  await window.settle();
  // One version from the creation, one with 'c' and one with 'd' make 3. The save of 'd' waited
  // for the one before it and was not lost.
  expect([onSite(id), versionsOf(id).length]).toEqual([['a', 'b', 'c', 'd'], 3]);

  expect(await window.finish(editor.list.getState().open(MOUNTAINS))).toBe(true);
  await window.settle();
  // MOUNTAINS still has its single version, although it was opened and time has passed: loading a
  // canvas does not count as a change.
  expect([editor.shown(), versionsOf(MOUNTAINS).length]).toEqual([['photo', 'sun', 'title'], 1]);
  // Opening starts a new history, so an undo cannot bring the layers of the previous design into
  // this one.
  expect(editor.history.getState().canUndo()).toBe(false);
});

test('the last change before a gap is saved once the site answers again, also after the editor was left', async () => {
  const { site, onSite, versionsOf, openWindow, expectError } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.finish(editor.list.getState().open(MOUNTAINS));
  // The first round stays in the editor, the second leaves it while the change is still unsaved.
  for (const leaves of [false, true]) {
    const id = `last before the gap ${leaves}`;
    const end = site.disturb({ ...editFileEndpoints.update, answer: { status: 500 } });
    editor.draw(id);
    await window.settle();
    if (leaves) editor.leaveTab();
    await window.settle();
    end();
    expect(onSite(MOUNTAINS)).not.toContain(id);
    // Nothing is drawn after the fault has ended, so the save has to come from the passing of time
    // alone.
    await window.timers.pass(60_000);
    await window.settle();
    expect(onSite(MOUNTAINS).at(-1)).toBe(id);
  }
  // One version from the start and one for each round make 3: the failed attempts left none
  // behind. That there are still two designs shows that no copy was created instead.
  expect(versionsOf(MOUNTAINS)).toHaveLength(3);
  expect(site.tables.designs.all()).toHaveLength(2);
  await expectError('Failed to save to server:');
});

test('if the site does not say which version a save has made, that version is not mistaken for the work of somebody else', async () => {
  // With everything left out, the responses to saves do not tell which version is now the current
  // one.
  const { onSite, openWindow } = await openDesigns({ leavesOut: 'everything' });
  const window = openWindow();
  const editor = window.openEditor();
  await window.finish(editor.list.getState().open(MOUNTAINS));
  // Three saves in a row matter, because from the second one on the editor builds on a version
  // that it was not told about.
  for (const id of ['one', 'two', 'three']) {
    editor.draw(id);
    await window.settle();
    expect([editor.state().draftQuestion, onSite(MOUNTAINS).at(-1)]).toEqual([null, id]);
  }
  editor.draw('four');
  // The window closes right after the drawing, so the next editor has to take up this work without
  // asking about versions.
  window.close(editor);
  const next = openWindow().openEditor();
  await expect.poll(next.shown).toContain('four');
  expect(next.state().draftQuestion).toBeNull();
});

test('another design is opened after the current one was saved, unless the person stays or has gone on drawing', async () => {
  // One answer for each question that is expected: first stay, then leave. A third question would
  // find the list empty.
  const answers = [false, true];
  const { site, onSite, openWindow, expectError } = await openDesigns({ leave: () => answers.shift()! });
  const window = openWindow();
  const editor = window.openEditor();
  const open = (id: string) => window.finish(editor.list.getState().open(id));
  await open(MOUNTAINS);

  // The site failed while the person was drawing, and works again now.
  const end = site.disturb({ ...editFileEndpoints.update, answer: { status: 503 } });
  editor.draw('during the fault');
  await window.settle();
  end();
  const held = site.hold(editFileEndpoints.read);
  const opening = editor.list.getState().open(MARKET);
  await held.arrived();
  // A drawing alone does not stop the opening. It is saved to MOUNTAINS as well before the canvas
  // is replaced.
  editor.draw('while the next one is read');
  held.release();
  await window.finish(opening);
  expect(onSite(MOUNTAINS).slice(-2)).toEqual(['during the fault', 'while the next one is read']);
  expect(editor.shown()).toEqual(['dunes', 'words', 'underline']);

  const heldAgain = site.hold(editFileEndpoints.read);
  const reading = editor.list.getState().open(MOUNTAINS);
  await heldAgain.arrived();
  // Stands for a press elsewhere while the design is being read. The opening then no longer counts
  // as wanted, and the canvas stays.
  recordOtherAction();
  heldAgain.release();
  expect(await window.finish(reading)).toBe(false);
  expect(editor.shown()).toEqual(['dunes', 'words', 'underline']);

  // This disturbance has no end, so each save from here on is refused.
  site.disturb({ ...editFileEndpoints.update, answer: { status: 422, body: { message: '空間已滿。' } } });
  editor.draw('refused');
  // The first answer is to stay, so the canvas with the refused drawing remains. The next attempt
  // gets the second answer and opens the design without saving it.
  expect(await open(MOUNTAINS)).toBe(false);
  expect(editor.shown()).toContain('refused');
  expect(await open(MOUNTAINS)).toBe(true);
  // There were two questions, but the message of the site was shown once.
  expect([window.asked.length, window.said]).toEqual([2, ['空間已滿。']]);

  editor.draw('refused again');
  const leaving = editor.list.getState().open(MARKET);
  recordOtherAction();
  expect(await window.finish(leaving)).toBe(false);
  // Still 2: a person who has turned to something else is not asked whether to leave.
  expect(window.asked).toHaveLength(2);
  await expectError('Failed to save to server:');
});

test('a picked version is shown and becomes the current one on the site, also after a save that was running', async () => {
  const { site, onSite, versionsOf, openWindow, expectError } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.finish(editor.list.getState().open(MARKET));
  // The newest version comes first in the list, and MARKET starts with two.
  const [newest, first] = editor.state().versions;

  const held = site.hold(editFileEndpoints.update);
  editor.draw('a');
  await window.timers.pass(1000);
  await held.arrived();
  // The save of 'a' is still held at this point. If it were to end after the switch, it would make
  // its own version the current one again.
  const switching = editor.persistence.switchToVersion(first!.id);
  held.release();
  expect(await window.finish(switching)).toBe(true);
  await window.settle();
  expect(site.tables.designs.get(MARKET)!.currentVersionId).toBe(first!.id);
  // The two versions from the start and the one with 'a' make 3, so picking a version adds none.
  expect([editor.state().currentVersionId, versionsOf(MARKET).length]).toEqual([first!.id, 3]);

  // A design is opened at the version that was shown when it was left.
  await window.finish(editor.persistence.switchToVersion(newest!.id));
  // Picking a version is a step in the history, so the undo returns to the version that was shown
  // before it.
  await window.finish(editor.history.getState().undo());
  expect(editor.state().currentVersionId).toBe(first!.id);
  await window.finish(editor.list.getState().open(MOUNTAINS));
  expect(site.tables.designs.get(MARKET)!.currentVersionId).toBe(first!.id);

  // The version disappears from the site, while the test still holds its id.
  site.tables.designVersions.remove(newest!.id);
  await window.finish(editor.list.getState().open(MARKET));
  site.tables.designVersions.add({
    designId: MARKET,
    number: 9,
    createdAt: site.time(),
    data: { canvas: { width: 1, height: 1 }, layers: [] },
  });
  expect(await window.finish(editor.persistence.switchToVersion(newest!.id))).toBe(false);
  // Three versions less the removed one plus number 9 make 3 again, so the list agrees with the
  // site after the failed switch.
  expect(editor.state().versions.length).toBe(3);
  // The failure changed neither the canvas nor the current version on the site.
  expect(onSite(MARKET)).toEqual(editor.shown());
  await expectError('Failed to switch history:');
});

test('other computers open a design at the version that was shown when the person left for another app', async () => {
  const { site, openWindow } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.finish(editor.list.getState().open(MARKET));
  const newest = editor.state().currentVersionId;
  const onSite = () => site.tables.designs.get(MARKET)!.currentVersionId;
  // MARKET has an earlier version, so an undo is possible right after the opening, and it moves
  // the site to that version too.
  await window.finish(editor.history.getState().undo());
  expect(onSite()).not.toBe(newest);
  await window.timers.pass(100);
  await window.finish(editor.history.getState().redo());
  await window.settle();
  editor.leaveTab();
  await window.settle();
  // The redo has reached the site as well. The draft has nothing unsaved, because showing another
  // version is not an edit.
  expect([onSite(), window.draft()!.unsaved]).toEqual([newest, false]);
});

/** Opens a design that has an earlier version (`first`), and collects the toasts that offer to show it after all. */
async function openMarketWithToasts() {
  const { site, onSite, openWindow } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.finish(editor.list.getState().open(MARKET));
  // The list runs from the newest to the oldest, so the last entry is the earliest version.
  const first = editor.state().versions.at(-1)!;

  const toasts: Toast[] = [];
  // The handler is shared by the whole module, so it is taken away when the test ends. Otherwise
  // toasts of later tests would land in this array.
  lateResults.handler = { showToast: (toast) => toasts.push(toast), openAddress() {} };
  onTestFinished(() => void (lateResults.handler = null));
  return { site, onSite, window, editor, first, toasts };
}

test('a person who draws while an earlier version is read keeps the drawing, which becomes the newest version', async () => {
  const { site, onSite, window, editor, first, toasts } = await openMarketWithToasts();
  // The request for the switch is held, so the drawing falls between the pick and its answer.
  const held = site.hold(editFileEndpoints.switchVersion);
  const switching = editor.persistence.switchToVersion(first.id);
  await held.arrived();
  editor.draw('a');
  held.release();
  expect(await window.finish(switching)).toBe(false);
  await window.settle();
  // The switch may have changed the current version on the site, but this was the person's own
  // doing and must not be taken for somebody else's save.
  expect(editor.state().draftQuestion).toBeNull();
  expect(editor.shown()).toContain('a');
  expect(onSite(MARKET)).toEqual(editor.shown());

  // In another design, the offered version does not exist.
  await window.finish(editor.list.getState().open(MOUNTAINS));
  // The toast was offered for MARKET. Running it in MOUNTAINS must not send another request, so
  // the count stays at 1.
  toasts[0]!.action!.run();
  await window.settle();
  expect(site.askedFor(editFileEndpoints.switchVersion)).toHaveLength(1);
});

test('an earlier version is not shown if the person goes on drawing while the canvas is being saved', async () => {
  const { site, onSite, window, editor, first, toasts } = await openMarketWithToasts();
  const held = site.hold(editFileEndpoints.update);
  editor.draw('a');
  // 'a' is not saved yet, so the switch has to save it first. That request is the one being held.
  const switching = editor.persistence.switchToVersion(first.id);
  await held.arrived();
  editor.draw('b');
  held.release();
  expect(await window.finish(switching)).toBe(false);
  await window.settle();
  expect(editor.shown()).toContain('b');
  expect(onSite(MARKET)).toEqual(editor.shown());
  // The switch was given up before the site was asked for it, unlike in the previous test, where
  // the request was already on its way.
  expect(site.askedFor(editFileEndpoints.switchVersion)).toHaveLength(0);

  // The version can still be shown.
  toasts[0]!.action!.run();
  await window.settle();
  // The toast repeats the pick as a new press, so this time the version replaces the canvas,
  // including 'b'.
  expect(editor.shown()).not.toContain('b');
  expect(editor.state().currentVersionId).toBe(first.id);
});

test('an undo does not show an earlier version if the person goes on drawing while it waits for a save', async () => {
  const { site, openWindow } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.finish(editor.list.getState().open(MARKET));
  const { undo, redo } = editor.history.getState();
  // Runs one step of the history to its end and then lets 100 ms pass before the next one.
  const step = async (go: () => Promise<void>) => {
    await window.finish(go());
    await window.timers.pass(100);
  };
  await step(undo);
  await step(redo);
  editor.draw('a');
  // Takes back 'a', which leads to the version that was newest at the opening. The next undo would
  // cross over to the earlier version, and that one has to wait for a save.
  await step(undo);

  const held = site.hold(editFileEndpoints.update);
  const undoing = undo();
  await held.arrived();
  editor.draw('b');
  held.release();
  await window.finish(undoing);
  await window.settle();
  // Had the undo gone through after the save, the earlier version would have replaced the canvas
  // and 'b' with it.
  expect(editor.shown()).toContain('b');
});

test('a design whose response was lost is not created a second time, not even after a restart', async () => {
  const { site, onSite, openWindow, expectError } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  await window.settle();
  // The site creates the design, and then the connection is gone for a while.
  let lost = 0;
  // Requests before the first POST pass and are not counted. From that POST on, whatever the
  // method, the counter runs from 1 to 11 while responses are lost, and the request that makes it
  // 12 gets through.
  const picks = (method: string) => (method === 'POST' || lost > 0) && ++lost < 12;
  const end = site.disturb({ picks, loseResponse: true });
  editor.draw('a');
  await window.settle();
  await expectError('Failed to save to server:');
  window.close(editor);

  // The new window has the same storage, so all it knows about the lost creation comes from the
  // draft.
  const next = openWindow();
  const again = next.openEditor();
  await next.settle();
  expect(again.shown()).toEqual(['a']);
  again.draw('b');
  await next.settle();
  end();
  again.draw('c');
  await next.settle();
  // The two designs from the start and one new one make 3. A repeated creation would have made it
  // 4.
  expect(site.tables.designs.all()).toHaveLength(3);
  expect(onSite(again.state().currentFileId!)).toEqual(['a', 'b', 'c']);

  const { create } = again.list.getState();
  site.disturb({ method: 'POST', path: editFileEndpoints.create.path, loseResponse: true, times: 1 });
  site.disturb({ method: 'PATCH', answer: { status: 503 }, times: 1 });
  // Creating from the list takes two requests, and each fails once: the POST loses its response,
  // the PATCH is refused. Both are tried again, and the POST must not leave a second design
  // behind.
  expect((await next.finish(create('海報', '開幕')))!.description).toBe('開幕');
  expect(site.tables.designs.where({ name: '海報' })).toHaveLength(1);
});

test('a stored draft is saved as an edit, unless somebody else has saved a newer version: then the person decides', async () => {
  const { site, storage, onSite, versionsOf, openWindow, expectError } = await openDesigns();
  // Opens a new window on the same storage and lets it settle, which acts as a restart of the
  // browser.
  const start = async () => {
    const window = openWindow();
    const editor = window.openEditor();
    await window.settle();
    return { window, ...editor, close: () => window.close(editor) };
  };
  let { window, ...editor } = await start();
  await window.finish(editor.list.getState().open(MOUNTAINS));
  // Closing follows without any wait, so the drawing has to survive in the stored draft.
  editor.draw('a');
  editor.close();

  // The draft is based on the version that the site has, so it is saved as an edit.
  editor = await start();
  expect([editor.shown().at(-1), onSite(MOUNTAINS).at(-1)]).toEqual(['a', 'a']);
  editor.draw('b');
  editor.close();

  // Somebody else has saved a version meanwhile.
  const theirs = { canvas: { width: 300, height: 300 }, layers: [{ id: 'theirs', type: 'LATER' }] };
  const addTheirs = () => {
    const { id } = site.tables.designVersions.add({
      designId: MOUNTAINS,
      number: 9,
      createdAt: site.time(),
      data: theirs,
    });
    // Adding a version is not enough: the design must also point to it, as it does after a real
    // save.
    site.tables.designs.patch(MOUNTAINS, { currentVersionId: id });
  };
  addTheirs();
  const count = versionsOf(MOUNTAINS).length;
  // Taken before the question opens, to compare with the storage after the window was closed
  // without an answer.
  const before = storage.get(IMAGE_EDITOR_DRAFT_KEY);
  editor = await start();
  // The version of the site is on the canvas while the question is open, and the edit is kept
  // aside.
  expect([editor.shown(), editor.state().draftQuestion?.site.id]).toEqual([['theirs'], MOUNTAINS]);
  editor.close();
  // An open question neither rewrites the draft nor saves a version, so it can be asked again at
  // the next start.
  expect([storage.get(IMAGE_EDITOR_DRAFT_KEY), versionsOf(MOUNTAINS).length]).toEqual([before, count]);

  // A picture that is to be opened waits for the person's answer, and the edit that they keep is saved first.
  const asking = await start();
  const opening = openPictureInEditor(asking.opening, { url: '/p.png', width: 640, height: 480, zoom: 80 });
  // More than enough time for a save, and still the picture has not taken the canvas away from the
  // open question.
  await asking.window.timers.pass(3000);
  expect(asking.state().draftQuestion).not.toBeNull();
  asking.persistence.keepDraftEdit();
  expect(await asking.window.finish(opening)).toBe(true);
  expect([onSite(MOUNTAINS).at(-1), asking.state().canvasSize, asking.state().canvasZoom]).toEqual([
    'b',
    { width: 640, height: 480 },
    80,
  ]);
  // The picture starts a design of its own, so no undo leads back to MOUNTAINS.
  expect(asking.history.getState().canUndo()).toBe(false);
  await asking.window.settle();
  expect(onSite(asking.state().currentFileId!)).toEqual(asking.shown());

  // If the site cannot be reached, the draft is shown, and the first save checks the version of the site.
  await asking.window.finish(asking.list.getState().open(MOUNTAINS));
  asking.draw('c');
  asking.close();
  // Just the reading of a design is cut off, so the next start cannot compare the draft with the
  // site.
  const end = site.disturb({ method: 'GET', path: editFileEndpoints.read.path, cut: true });
  const offline = await start();
  expect([offline.shown().at(-1), offline.state().siteUnchecked]).toEqual(['c', true]);
  end();
  addTheirs();
  offline.draw('d');
  await offline.window.settle();
  // 'd' did not overwrite the other person's version. Its single layer is what the question offers
  // as the version of the site.
  expect([offline.state().draftQuestion?.site.editor_data.layers.length, onSite(MOUNTAINS)]).toEqual([
    1,
    ['theirs'],
  ]);
  offline.persistence.keepSiteVersion();
  await offline.window.settle();
  // Choosing the version of the site drops 'c' and 'd', and nothing is left to save.
  expect([offline.shown(), offline.window.draft()!.unsaved]).toEqual([['theirs'], false]);
  await expectError('Failed to load from server:');
  await expectError('Failed to save to server:');
});

test('a design that the person deleted is not created again, but one that somebody else deleted is', async () => {
  const { site, onSite, openWindow, expectError } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  const { open, remove } = editor.list.getState();
  await window.finish(open(MOUNTAINS));

  // This change is made while the design is being deleted, so its save begins afterwards.
  const held = site.hold(editFileEndpoints.delete);
  editor.draw('a');
  const removing = remove(MOUNTAINS);
  await held.arrived();
  // Long enough for the save of 'a' to fall due while the deletion is still held.
  await window.timers.pass(1000);
  held.release();
  expect(await window.finish(removing)).toBe(true);
  await window.settle();
  await window.finish(open(MARKET));
  // MOUNTAINS is gone and nothing has taken its place. A late save that created the design anew
  // would show here as another id.
  expect(site.tables.designs.all().map(({ id }) => id)).toEqual([MARKET]);

  // Removed directly on the site, so this editor has no record of a deletion by the person.
  site.tables.designs.remove(MARKET);
  editor.draw('b');
  await window.settle();
  // The whole canvas is stored under the new id, not just 'b'.
  expect(onSite(editor.state().currentFileId!)).toEqual(['dunes', 'words', 'underline', 'b']);
  await expectError('Failed to save to server:');
});

test('a newly opened editor waits for the last save of the previous one, and nothing is stored after a sign-out', async () => {
  const { storage, onSite, versionsOf, openWindow } = await openDesigns();
  const window = openWindow();
  const first = window.openEditor();
  await window.finish(first.list.getState().open(MOUNTAINS));
  first.draw('a');
  first.leaveTab();
  // Opened in the same window before any time has passed, so the last save of the first editor is
  // still to come.
  const second = window.openEditor();
  await window.settle();
  // One version from the start and one with 'a' make 2. Had the second editor not waited, it could
  // have loaded the state before 'a'.
  expect([second.shown().at(-1), onSite(MOUNTAINS).at(-1), versionsOf(MOUNTAINS).length]).toEqual([
    'a',
    'a',
    2,
  ]);
  expect(second.state().draftQuestion).toBe(null);

  // The storage is emptied before the sign-out begins, so anything found in it later was written
  // afterwards.
  storage.clear();
  window.beginSignOut();
  second.draw('b');
  await window.settle();
  second.leaveTab();
  window.close(second);
  // 'b' reached neither the storage nor the site, although a save, a departure and a closing
  // window each had a chance to write it.
  expect([storage.size, onSite(MOUNTAINS).at(-1)]).toEqual([0, 'a']);
});

test('a window does not overwrite the unsaved draft of another one, and reports that closing would lose its own work', async () => {
  // The windows edit different designs, but there is one place for a draft in the storage they
  // share.
  const { site, storage, openWindow, expectError } = await openDesigns();
  const [one, other] = [openWindow(), openWindow()];
  const [first, second] = [one.openEditor(), other.openEditor()];
  await one.finish(first.list.getState().open(MOUNTAINS));
  await other.finish(second.list.getState().open(MARKET));

  // All PATCH requests fail, so each drawing stays unsaved and needs the draft.
  const end = site.disturb({ method: 'PATCH', answer: { status: 503 } });
  first.draw('a');
  await one.settle();
  await other.settle();
  expect(storage.get(IMAGE_EDITOR_DRAFT_KEY)).toContain(MOUNTAINS);
  // True although the draft of the other window stays in place: this window has no unsaved work
  // that could be lost.
  expect(second.persistence.writeDraft()).toBe(true);
  second.draw('b');
  await other.settle();
  // 'b' is unsaved, and the place is taken by the unsaved work of the first window. The result
  // tells that closing now would lose something.
  expect(second.persistence.writeDraft()).toBe(false);
  expect(storage.get(IMAGE_EDITOR_DRAFT_KEY)).toContain('"a"');
  end();
  second.draw('c');
  await other.settle();
  // The save of 'c' carried the whole canvas, so there is nothing left to lose.
  expect(second.persistence.writeDraft()).toBe(true);
  await expectError('Failed to save to server:');
});

test.for([
  ['one device', false],
  ['two devices', true],
] as const)(
  'if two windows edit the same design, neither overwrites the other without asking: %s',
  async ([, apart]) => {
    const { site, onSite, openWindow } = await openDesigns();
    // `undefined` selects the default parameter, which is the shared storage. A new map makes the
    // second window a separate device.
    const [one, other] = [openWindow(), openWindow(apart ? new Map() : undefined)];
    const [first, second] = [one.openEditor(), other.openEditor()];
    for (const [window, editor] of [
      [one, first],
      [other, second],
    ] as const) {
      await window.finish(editor.list.getState().open(MOUNTAINS));
    }
    const isAsked = () => [first, second].map((editor) => editor.state().draftQuestion !== null);
    // The site saves 'a', but the first window does not hear of it. When it tries again, it must
    // recognise its own version and not open the question.
    site.disturb({ method: 'PATCH', path: editFileEndpoints.update.path, loseResponse: true, times: 1 });
    first.draw('a');
    await one.settle();
    first.draw('b');
    await one.settle();
    expect([onSite(MOUNTAINS).slice(-2), isAsked()]).toEqual([
      ['a', 'b'],
      [false, false],
    ]);

    second.draw('c');
    await other.settle();
    // The second window still builds on the version from the opening, so its save is refused. Only
    // that window is asked.
    expect([onSite(MOUNTAINS).at(-1), isAsked()]).toEqual(['b', [false, true]]);
    // What arrives on the canvas while the question opens is kept too, such as the end of a word or an uploaded picture.
    second.draw('late');
    second.persistence.keepDraftEdit();
    await other.settle();
    // Both layers replace the version that ends with 'b', because the person chose their own edit.
    expect(onSite(MOUNTAINS).slice(-2)).toEqual(['c', 'late']);
    second.draw('d');
    await other.settle();
    expect([onSite(MOUNTAINS).slice(-2), isAsked()]).toEqual([
      ['late', 'd'],
      [false, false],
    ]);

    first.draw('e');
    await one.settle();
    // Now the roles are reversed: the first window's last known version is older than the one with
    // 'd'.
    expect([onSite(MOUNTAINS).at(-1), isAsked()]).toEqual(['d', [true, false]]);
    // While the question is open in the first window, the second one saves again.
    second.draw('f');
    await other.settle();
    first.persistence.keepSiteVersion();
    await one.settle();
    // The canvases match including 'f', so the choice leads to the newest version of the site and
    // not to the one from when the question opened.
    expect(first.shown()).toEqual(second.shown());
  },
);

test('what is typed just before the question of two versions opens is kept if the window closes without an answer', async () => {
  const { openWindow } = await openDesigns();
  // Separate storages, so the first window can learn of the other person's version from the site
  // alone.
  const [one, other] = [openWindow(), openWindow(new Map())];
  const [first, second] = [one.openEditor(), other.openEditor()];
  await one.finish(first.list.getState().open(MOUNTAINS));
  await other.finish(second.list.getState().open(MOUNTAINS));
  second.draw('theirs');
  await other.settle();

  first.draw('mine');
  await one.settle();
  // Drawn while the question is already open, so it is not part of the edit that the refused save
  // carried.
  first.draw('late');
  expect([first.state().draftQuestion === null, one.close(first)]).toEqual([false, true]);

  const next = openWindow().openEditor();
  // The new window shares the storage of the first one, where the draft must hold 'late' as well.
  // Until the question appears, the polled value is undefined.
  await expect.poll(() => next.state().draftQuestion?.draft?.layers.map(({ id }) => id)).toContain('late');
});

test('a temporary picture that is opened in the editor becomes permanent', async () => {
  const { site, http } = await openSite();
  const make = (id: string) =>
    site.services.assets.make({
      id,
      ownerId: 'lin',
      name: `${id}.gif`,
      content: 'GIF89a',
      isPermanent: false,
    });
  // The picture is one of 40 temporary ones. The function gets just its address, so it has to find
  // the right asset among them.
  for (let at = 0; at < 40; at += 1) make(`other-${at}`);
  const url = site.files.urlOf(site.tables.assets.get('other-0')!.fileId);
  const assets = createAssetStore({ setCount() {}, withFiles: true });
  // There is no connection for a while, and then the site restarts. Without another try, it would delete the picture of
  // the design after some days.
  site.disturb({ path: assetEndpoints.keep.path, answer: { status: 502 }, times: 4 });
  // Together the two disturbances fail five requests, so the picture is kept at the sixth try at
  // the earliest.
  site.disturb({ path: assetEndpoints.keep.path, answer: { status: 503 }, times: 1 });
  await keepPictureOfDesign({ http, assets }, url);
  // The list has one entry: the other 39 pictures must stay temporary.
  expect(site.tables.assets.where({ isPermanent: true }).map(({ id }) => id)).toEqual(['other-0']);
});

test('if the tab is left before a picture was opened, no empty design remains', async () => {
  const { site, openWindow } = await openDesigns();
  const window = openWindow();
  const editor = window.openEditor();
  // The design is created for the picture, but the editor does not learn its id until the tab has
  // been left.
  const held = site.hold(editFileEndpoints.create, { at: 'response' });
  const opening = openPictureInEditor(editor.opening, { url: '/p.png', width: 640, height: 480, zoom: 80 });
  await held.arrived();
  editor.leaveTab();
  held.release();
  expect(await window.finish(opening)).toBe(false);
  // The opening has already ended when the empty design is removed, so the count is polled until
  // the two designs from the start remain.
  await expect.poll(() => site.tables.designs.all()).toHaveLength(2);
});
