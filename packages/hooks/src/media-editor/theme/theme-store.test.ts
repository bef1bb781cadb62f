/*
 * Runs the theme store against a practice site and checks what survives when requests fail,
 * overlap or lose their response. Each test opens its own site and store through one helper,
 * changes themes through the store's methods, and then compares what the store shows with what the
 * site's tables hold. Saving is driven by a hand-moved clock: a change makes a theme dirty,
 * passing the wait sends the save, and the test then polls until the state has settled. Requests
 * are steered by rules that must be set before the request they are meant for, and lifted or
 * released before the test expects recovery.
 */
import { themeGroups } from '@velmora/core/media-editor/theme/style-theme';
import { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { createPendingPictures } from '../image-workspace/pending-pictures';
import { ORDER_NOT_SAVED, THEME_NOT_DELETED, createThemeStore } from './theme-store';
import { THEME_SAVE_WAIT_MS } from './theme-sync';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

const PATH = '/media-editor/api/themes';
const PICTURE = new File(['GIF89a'], 'a.gif');

/**
 * Builds the store on a fresh site and returns what a test needs to act and to look at both sides.
 * `named` and `names` show the store's view, `stored` the site's table, so a test can tell a
 * change that is only on screen from one that has arrived.
 */
async function openThemes({ failsAtFirst = false } = {}) {
  const { site, http } = await openSite({ seeds: ['mediaEditor'] });
  // Set before the store exists, so that the `load` below is the request that fails. With `times:
  // 1` the next request to this path is answered normally again.
  if (failsAtFirst) site.disturb({ path: PATH, answer: { status: 503 }, times: 1 });
  const timers = createHandTimers();
  const notices: string[] = [];
  const pending = createPendingPictures({ notify: (words) => notices.push(words) });
  // A test sets the number of cards that use a theme here, by theme id. A theme without an entry
  // counts as unused.
  const used = new Map<string, number>();
  const unsavedWork = createUnsavedWork();
  const store = createThemeStore({
    unsavedWork,
    http,
    notify(words) {
      notices.push(words);
      return () => {};
    },
    defaultModelId: () => 'practice-draw',
    setCount() {},
    pending,
    cardsUsingTheme: (id) => used.get(id) ?? 0,
    timers,
    // The content is the picture's text in base64 with an empty media type: 'GIF89a' becomes
    // `data:;base64,R0lGODlh`. `btoa` throws on characters above U+00FF, so test pictures need
    // plain content.
    toDataUrl: async (picture) => `data:;base64,${btoa(await picture.text())}`,
  });
  await store.getState().load();
  // This is the getter and not a snapshot. `themes()` must be called anew after each step, because
  // an object taken earlier keeps its old values.
  const themes = store.getState;
  const names = () => themes().themes.map(({ name }) => name);
  return {
    site,
    unsavedWork,
    notices,
    used,
    themes,
    names,
    // Looks the theme up by its present name, so after a rename the old name finds nothing. The
    // `!` hides that from the type checker, and the test then breaks at the first property that it
    // reads.
    named: (name: string) => themes().themes.find((theme) => theme.name === name)!,
    stored: () => site.tables.imageThemes.all().map(({ name }) => name),
    // Passes exactly the wait before a save. The request that this starts may still be running
    // afterwards, which is why tests go on with `saved()` or a poll.
    pause: () => timers.pass(THEME_SAVE_WAIT_MS),
    passTime: timers.pass,
    // Waits until no theme is dirty. It passes at once if nothing was changed, so it proves a save
    // only together with a look at the site's table.
    saved: () => expect.poll(() => themes().themes.every(({ isDirty }) => !isDirty)).toBe(true),
  };
}

test('after a failed read or save, themes, ids and typed text are kept', async () => {
  const { site, unsavedWork, themes, names, named, stored, pause, passTime, saved } = await openThemes();
  const { id } = named('版畫');
  // Without `times` the site stays down until `down()` is called, so the save and the read that
  // follow both fail.
  const down = site.disturb({ path: `${PATH}*`, answer: { status: 503 } });
  themes().select(id);
  themes().changePrompt('三個顏色');
  themes().add();
  themes().changePrompt('很長的提示詞');
  expect(unsavedWork.isLostBy('close')).toBe(true);
  await pause();
  await expect.poll(() => themes().themes.map(({ syncStatus }) => syncStatus)).toContain('error');
  // A read that fails while there are unsaved edits must neither empty the list nor drop the typed
  // text.
  await themes().load();
  down();

  await themes().load();
  // The id was taken before the failed read. Cards and the selection refer to a theme by it, so a
  // later successful read must not hand out a new one.
  expect(named('版畫')).toMatchObject({ id, prompt: '三個顏色' });
  expect(names()).toContain('主題 4');
  // The themes are saved without another change.
  await passTime(60_000);
  await saved();
  expect(stored()).toContain('主題 4');
  expect(unsavedWork.isLostBy('close')).toBe(false);
  expect(site.tables.imageThemes.find({ name: '版畫' })!.prompt).toBe('三個顏色');
});

test('a sign-out saves a theme that was just changed, also while an earlier save of it is running', async () => {
  const { site, unsavedWork, themes, named, pause } = await openThemes();
  themes().select(named('版畫').id);
  themes().changePrompt('三個');
  await pause();
  themes().changePrompt('三個顏色');
  // `ask` answers no, so `true` cannot come from the person agreeing to lose the text. It has to
  // come from a save that finished with the newest text, not just with the '三個' of the earlier
  // one.
  expect(await unsavedWork.mayLeave('sign-out', { ask: async () => false })).toBe(true);
  expect(site.tables.imageThemes.find({ name: '版畫' })!.prompt).toBe('三個顏色');
});

test('a theme that is added after a failed read does not look like the only one', async () => {
  const { themes, names } = await openThemes({ failsAtFirst: true });
  // The list is empty because the read failed, not because there are no themes. Adding one has to
  // bring in the stored themes too.
  expect(names()).toEqual([]);
  themes().add();
  await expect.poll(names).toContain('版畫');
});

test('a theme whose first response was lost is created once, with the newest text', async () => {
  const { site, themes, stored, pause, saved } = await openThemes();
  // The site creates the theme, and then the connection is gone.
  let lost = 0;
  const recover = site.disturb({
    // Starts with the first POST and then hits every request, whatever its method. A GET before it
    // sees `lost` at 0 and passes; the POST raises it to 1, and a GET after it is caught because 1
    // > 0. So the store cannot find out at once whether its theme was created.
    picks: (method) => (method === 'POST' || lost > 0) && ++lost > 0,
    loseResponse: true,
  });
  themes().add();
  await pause();
  // An added theme stands first in the list. 'unsure' differs from 'error': the site may have
  // stored the theme, so blindly creating it again could make a second one.
  await expect.poll(() => themes().themes[0]!.syncStatus).toBe('unsure');
  recover();
  themes().changePrompt('後來的字');
  await pause();
  await saved();
  expect(stored().filter((name) => name === '主題 4')).toHaveLength(1);
  expect(site.tables.imageThemes.find({ name: '主題 4' })!.prompt).toBe('後來的字');
});

test('what changes during a save is saved afterwards, and each picture is stored once', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  themes().select(named('版畫').id);
  themes().changeLocalPictures([PICTURE]);
  const held = site.hold(themeEndpoints.update);
  await pause();
  // Waits until the save has reached the site. Only then is the next change certain to fall into a
  // running save.
  await held.arrived();
  themes().changePrompt('新的字');
  await pause();
  held.release();
  await saved();
  // One update carries the picture and a second one the text typed meanwhile. The wait for the
  // text ran out while the first was still held, so it must not be forgotten.
  expect(site.askedFor(themeEndpoints.update)).toHaveLength(2);
  expect(named('版畫').serverImages).toHaveLength(2);

  // The pictures are given by URL in the wanted order, so reversing the list is a change of order
  // alone. The ids stored at the site have to follow it.
  themes().changeServerPictures(
    named('版畫')
      .serverImages.map(({ url }) => url)
      .toReversed(),
  );
  await pause();
  await saved();
  const { images, prompt } = site.tables.imageThemes.find({ name: '版畫' })!;
  expect([images, prompt]).toEqual([named('版畫').serverImages.map(({ id }) => id), '新的字']);

  themes().changeLocalPictures([PICTURE]);
  const again = site.hold(themeEndpoints.update);
  await pause();
  await again.arrived();
  // The picture is taken out again while the request that stores it is under way. That request
  // still succeeds, so a further save has to remove the picture from the site.
  themes().changeLocalPictures([]);
  again.release();
  await expect.poll(() => named('版畫').syncStatus).toBe('synced');
  await pause();
  await saved();
  expect(site.tables.imageThemes.find({ name: '版畫' })!.images).toEqual(images);
});

test('text that was typed just before a late save ended is saved too, however quick the next save is', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  const stored = () => site.tables.imageThemes.find({ name: '版畫' })!.prompt;
  themes().select(named('版畫').id);
  themes().changePrompt('一個');
  const held = site.hold(themeEndpoints.update);
  await pause();
  await held.arrived();
  themes().changePrompt('兩個');
  await pause();
  themes().changePrompt('三個顏色');
  held.release();
  // Both values are polled as a pair to catch the moment after the second save. The site then has
  // '兩個' while '三個顏色' is still waiting, and 'synced' must not make the store treat that last text
  // as saved.
  await expect.poll(() => [stored(), named('版畫').syncStatus]).toEqual(['兩個', 'synced']);
  await pause();
  await saved();
  expect(stored()).toBe('三個顏色');
});

test('a save keeps the changes that a colleague made meanwhile, also when its first attempt failed', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  const { id } = site.tables.imageThemes.find({ name: '版畫' })!;
  const { images: before } = site.tables.imageThemes.get(id)!;
  const images = [...before, site.files.put(Buffer.from('GIF89a'), { name: 'b.gif', type: 'image/gif' }).id];
  // Written straight into the table, so the store still holds the old prompt and pictures. A save
  // that sent the whole theme would overwrite the colleague's work.
  site.tables.imageThemes.patch(id, { prompt: '同事的字', images });

  themes().select(named('版畫').id);
  site.disturb({ method: 'PATCH', path: `${PATH}/*`, answer: { status: 500 }, times: 1 });
  themes().changeAspectRatio('16:9');
  await pause();
  await expect.poll(() => named('版畫').syncStatus).toBe('error');
  themes().changeQuality('2K');
  await pause();
  await saved();
  // The aspect ratio belongs to the attempt that failed and the quality to the one after it. Both
  // must arrive, so a failed save may not clear the list of what was changed.
  expect(site.tables.imageThemes.get(id)).toMatchObject({
    prompt: '同事的字',
    images,
    aspectRatio: '16:9',
    quality: '2K',
  });
});

test('after the themes were read again, the person edits the newest text, and the theme stays selected', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  const { id } = site.tables.imageThemes.find({ name: '紙雕' })!;
  site.tables.imageThemes.patch(id, { prompt: '同事的字' });
  themes().select(named('紙雕').id);
  // This rename is not saved yet when the themes are read again. The read has to bring the
  // colleague's text for one theme without undoing the new name of the other.
  themes().rename(named('版畫').id, '木刻');
  await themes().loadAgain();
  expect(themes().selectedThemeId).toBe(named('紙雕').id);
  themes().changePrompt(`${named('紙雕').prompt}，加一點`);
  await pause();
  await saved();
  expect(site.tables.imageThemes.get(id)!.prompt).toBe('同事的字，加一點');
  expect(named('木刻')).toBeDefined();
});

test('a picture whose save got no response is stored once', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  const stored = () => site.tables.imageThemes.find({ name: '版畫' })!.images;
  const before = stored();
  themes().select(named('版畫').id);
  themes().changeLocalPictures([PICTURE]);
  // The site stores the picture, but the store doesn't hear of it. There is no second `pause()`
  // below, so the save has to settle this by itself.
  site.disturb({ method: 'PATCH', path: `${PATH}/*`, loseResponse: true, times: 1 });
  await pause();
  await saved();
  expect(stored()).toEqual([...before, expect.any(String)]);
  expect(named('版畫').serverImages.map(({ id }) => id)).toEqual(stored());
});

test('pictures that two people add or remove at once are all respected, and a lost response stores none twice', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  const { id, images: before } = site.tables.imageThemes.find({ name: '版畫' })!;
  const stored = () => site.tables.imageThemes.get(id)!.images;
  const addAsColleague = () => {
    const picture = site.files.put(Buffer.from('GIF89a'), { name: 'b.gif', type: 'image/gif' }).id;
    site.tables.imageThemes.patch(id, { images: [...stored(), picture] });
    return picture;
  };
  const first = addAsColleague();
  themes().select(named('版畫').id);
  themes().changeLocalPictures([PICTURE]);
  const bringBack = site.disturb({ method: 'PATCH', path: `${PATH}/*`, loseResponse: true });
  await pause();
  await expect.poll(() => named('版畫').syncStatus).toBe('unsure');
  bringBack();
  themes().changePrompt('新的字');
  await pause();
  await saved();
  // The order shows the merge: the pictures from the start, then the colleague's, then the
  // person's own, which is there once although its first response was lost.
  expect(stored()).toEqual([...before, first, expect.any(String)]);

  const second = addAsColleague();
  // Keeps the colleague's first picture and the person's own, and removes those from the start.
  // The store doesn't know of `second` yet, so its absence from this list must not count as a
  // removal.
  themes().changeServerPictures(
    named('版畫')
      .serverImages.filter((picture) => !before.includes(picture.id))
      .map(({ url }) => url),
  );
  await pause();
  await saved();
  expect(stored()).toEqual([first, expect.any(String), second]);
  expect(named('版畫').serverImages.map((picture) => picture.id)).toEqual(stored());
});

test('a deleted theme stays deleted, even if its first save is still running', async () => {
  const { site, themes, stored, pause } = await openThemes();
  const before = stored();
  themes().add();
  // Removed before the wait has passed, so there is nothing to delete at the site and no create
  // request may be sent later.
  await themes().remove(themes().themes[0]!.id);
  await pause();
  expect(site.askedFor(themeEndpoints.create)).toEqual([]);

  themes().add();
  const held = site.hold(themeEndpoints.create);
  await pause();
  await held.arrived();
  // Not awaited yet, since the create is still held. Once it is released the theme exists at the
  // site for a moment, and the removal has to delete it there as well.
  const removed = themes().remove(themes().themes[0]!.id);
  held.release();
  await removed;
  expect(site.askedFor(themeEndpoints.create)).toHaveLength(1);
  expect(stored()).toEqual(before);
});

test('a theme whose delete is refused while its first save is running is stored once, and its picture too', async () => {
  const { site, themes, stored, pause, saved } = await openThemes();
  themes().add();
  themes().changeLocalPictures([PICTURE]);
  const held = site.hold(themeEndpoints.create);
  await pause();
  await held.arrived();
  // The create succeeds and the delete is refused, so the theme has to stay. It must go on as the
  // one already stored; a new create would double the theme and its picture.
  site.disturb({ method: 'DELETE', path: `${PATH}/*`, answer: { status: 500 }, times: 1 });
  const removed = themes().remove(themes().themes[0]!.id);
  held.release();
  await removed;
  await pause();
  await saved();
  expect(stored().filter((name) => name === '主題 4')).toHaveLength(1);
  expect(site.tables.imageThemes.find({ name: '主題 4' })!.images).toHaveLength(1);
});

test('a theme whose delete is refused after the response to its first save was lost is stored once', async () => {
  const { site, themes, stored, pause, saved } = await openThemes();
  let lost = 0;
  const recover = site.disturb({
    picks: (method) => (method === 'POST' || lost > 0) && ++lost > 0,
    loseResponse: true,
  });
  themes().add();
  await pause();
  await expect.poll(() => themes().themes[0]!.syncStatus).toBe('unsure');
  // The connection is restored first, so that the delete below gets a real refusal and not another
  // lost response.
  recover();
  site.disturb({ method: 'DELETE', path: `${PATH}/*`, answer: { status: 500 }, times: 1 });
  await themes().remove(themes().themes[0]!.id);
  await pause();
  await saved();
  expect(stored().filter((name) => name === '主題 4')).toHaveLength(1);
});

test('a refused delete is reported, but a lost response is not a failure', async () => {
  const { site, used, themes, names, named, notices, stored } = await openThemes();
  const before = names();
  site.disturb({ method: 'DELETE', path: `${PATH}/*`, answer: { status: 500 }, times: 1 });
  await themes().remove(named('紙雕').id);
  expect([notices, names()]).toEqual([[THEME_NOT_DELETED], before]);

  site.disturb({ method: 'DELETE', path: `${PATH}/*`, loseResponse: true, times: 1 });
  await themes().remove(named('紙雕').id);
  // Still one notice, the one from the refused attempt. The theme is gone from the site, so the
  // lost response is not reported.
  expect([notices.length, stored()]).toEqual([1, ['版畫', '中庭的光']]);

  used.set(named('版畫').id, 2);
  await themes().remove(named('版畫').id);
  expect(notices.at(-1)).toBe('此主題正被 2 個智能工作台使用中，無法刪除');
});

test('a changed order is not reverted by a read that began before it, and a site-wide theme is copied once', async () => {
  const { site, themes, names, notices, stored, pause } = await openThemes();
  const order = themeGroups(themes().themes)[0]!
    .themes.map(({ id }) => id)
    .toReversed();
  // Held at the response, so the site has already answered with the old order when the new one is
  // saved. Applied as it is, the late answer would put the themes back.
  const held = site.hold({ method: 'GET', path: PATH }, { at: 'response' });
  const read = themes().load();
  await held.arrived();
  await themes().saveGroupOrder(order);
  held.release();
  await read;
  expect(themeGroups(themes().themes)[0]!.themes.map(({ id }) => id)).toEqual(order);

  site.disturb({ method: 'PUT', path: `${PATH}/order`, answer: { status: 500 } });
  await themes().saveGroupOrder(order);
  expect(notices).toEqual([ORDER_NOT_SAVED]);

  site.disturb({ path: themeEndpoints.copy.path, loseResponse: true, times: 1 });
  // Not awaited here, because the next attempt waits on the hand-moved clock. Awaiting it before
  // time is passed would block the test.
  const copied = themes().copySiteWide('theme-product');
  // The pause before the next attempt only begins when the first one has failed. So the clock is advanced until the
  // copy appears.
  await expect.poll(() => pause().then(names)).toContain('商品照');
  await copied;
  await expect.poll(() => site.askedFor(themeEndpoints.copy)).toHaveLength(1);
  expect(stored().filter((name) => name === '商品照')).toHaveLength(1);
});

test('a copied theme is opened, unless the person has gone on with another one', async () => {
  const { themes, named } = await openThemes();
  await themes().copySiteWide('theme-product');
  expect(themes().selectedThemeId).toBe(named('商品照').id);

  themes().select(named('版畫').id);
  const copying = themes().copySiteWide('theme-product');
  // Must come after the copy has begun: it stands for the person pressing something else
  // meanwhile, and then the finished copy may not take over the selection.
  recordOtherAction();
  await copying;
  expect(themes().selectedThemeId).toBe(named('版畫').id);
});

test('text typed into a theme that a colleague locks or deletes is kept as a theme of the person', async () => {
  const { site, themes, named, pause, saved, notices, unsavedWork } = await openThemes();
  const { id } = named('中庭的光');
  themes().select(id);
  themes().changePrompt('很長的提示詞');
  site.tables.grantLists.patch('theme:theme-atrium', {
    grants: [{ kind: 'project_members', id: SEEDED_PROJECTS.atrium, words: ['view'] }],
  });
  await themes().refreshAccess();
  expect(themes().themes.find((theme) => theme.id === id)!.access.may_edit).toBe(false);
  // The typed text must not be sent to the locked theme. It counts as unsaved until it is stored
  // under a theme with another id, which the check on 'theme-atrium' shows.
  expect(site.askedFor(themeEndpoints.update)).toEqual([]);
  expect(unsavedWork.isLostBy('close')).toBe(true);
  await pause();
  await saved();
  expect(site.tables.imageThemes.find({ prompt: '很長的提示詞' })!.id).not.toBe('theme-atrium');

  const print = named('版畫');
  themes().select(print.id);
  themes().changePrompt('三個顏色');
  site.tables.imageThemes.remove(print.serverId!);
  await pause();
  // `serverId` is null for a theme that the site doesn't have, while `id` stays the same, so the
  // selection holds. The next wait then creates the theme again with its name and text.
  await expect.poll(() => named('版畫').serverId).toBeNull();
  expect(themes()).toMatchObject({ selectedThemeId: print.id });
  await pause();
  await saved();
  expect(site.tables.imageThemes.find({ prompt: '三個顏色' })!.name).toBe('版畫');
  expect(notices).toHaveLength(2);
});

test('a save removes no picture if the site leaves the pictures out of its responses', async () => {
  const { site, themes, named, pause, saved } = await openThemes();
  const { id, images } = site.tables.imageThemes.find({ name: '版畫' })!;
  // Without a stored picture the test would pass even if a save wiped the list.
  expect(images).not.toEqual([]);
  themes().select(named('版畫').id);
  const { serverImages } = named('版畫');
  // Has no `images` field at all. That has to be read as unknown and not as empty, both in the
  // list and in the response to an update.
  const row = { id, name: '版畫', access: { may_edit: true } };
  site.disturb({ method: 'GET', path: PATH, answer: { body: { data: [row] } }, times: 1 });
  themes().changeQuality('2K');
  await pause();
  await saved();
  expect(site.tables.imageThemes.get(id)).toMatchObject({ images, quality: '2K' });

  const { method, path } = themeEndpoints.update;
  site.disturb({ method, path, answer: { body: { data: row } }, times: 1 });
  themes().changeQuality('4K');
  await pause();
  await saved();
  expect(named('版畫')).toMatchObject({ serverImages, quality: '4K' });
});
