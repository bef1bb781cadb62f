import { Editor } from '@tiptap/core';
import * as requests from '@velmora/core/document/page-requests';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { createCollabParts } from '@velmora/editor/collab/collab-parts';
import { editorBody } from '@velmora/editor/collab/editor-body';
import { buildExtensions } from '@velmora/editor/content-editor/build/build-extensions';
import { loadEditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { passTime } from '@velmora/test-kit/pass-time';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, onTestFinished, test } from 'vitest';
import { encodeStateAsUpdate, encodeStateVector } from 'yjs';
import { joinBodyChannel } from './body-channel';
import { createLiveBody } from './live-body';
import { createBackgroundSender } from './background-sender';

/** The body of an item that is only created on the site when its first text is saved, like a table row. */
async function openNewBody() {
  const { http, socket: holder } = await openDevice();
  const socket = await holder.ready();
  const made: { id?: string; editor: Editor | null; isCutOff: boolean; held?: Promise<void> } = {
    editor: null,
    isCutOff: false,
  };
  const id = () => made.id!;
  const live = createLiveBody({
    queueName: () => 'new-body',
    person: null,
    connectivity: createWebConnectivity(),
    backgroundSender: createBackgroundSender({ signOutHasBegun: () => false }),
    updatedEvent: '.page.updated',
    joinChannel: (writerCaret) =>
      made.id === undefined
        ? null
        : joinBodyChannel({
            socket,
            channelName: `document.page.${made.id}`,
            personId: null,
            writerCaret,
          }),
    async bringToSite() {
      made.id ??= (await requests.createPage(http, async () => null)).id;
      live.join();
    },
    source: {
      async load(draw) {
        const loaded = await requests.readPageUpdates(http, id());
        draw(loaded.updates);
        return loaded;
      },
      readSite: () => requests.readPageUpdates(http, id()),
    },
    socketId: () => socket.socketId(),
    sendUpdate: async (payload, socketId) => {
      if (made.isCutOff) throw new TypeError('Failed to fetch');
      await made.held;
      return requests.sendPageUpdate(http, id(), payload, socketId);
    },
    claimSeed: () => requests.claimPageSeed(http, id()),
    saveCachedCopy: (json) => requests.savePageContent(http, id(), json),
    readBody: editorBody(() => made.editor).readBody,
    mayEdit: () => true,
    isReadOnly: () => false,
    openedOffline: () => false,
    onReadFailed() {},
    openAgain() {},
  });
  onTestFinished(live.stop);

  live.join();
  await live.build();
  const options = { placeholder: '', undoRedo: false, extras: live.getState().parts!.extensions };
  const editor = new Editor({ extensions: buildExtensions(await loadEditorLibs(), options) });
  onTestFinished(() => editor.destroy());
  made.editor = editor;
  live.attach();

  return {
    live,
    close() {
      live.stop();
      editor.destroy();
    },
    setCutOff: (isCutOff: boolean) => void (made.isCutOff = isCutOff),
    holdSends() {
      const { promise, resolve } = Promise.withResolvers<void>();
      made.held = promise;
      return resolve;
    },
    sendAsColleague: (payload: string) => requests.sendPageUpdate(http, id(), payload),
    onSite: () => requests.readPageUpdates(http, id()),
    write(words: string) {
      editor.commands.insertContent(words);
      live.cachedCopy.queueSave(editor.getJSON());
    },
  };
}

test.each(['stays open', 'closes at once'])(
  'text that is typed before the item exists on the site is saved once when it %s',
  async (then) => {
    const { live, onSite, write } = await openNewBody();
    write('新的');
    expect(live.getState().bodyLoaded).toBe(false);
    if (then === 'closes at once') {
      live.stop();
      return expect.poll(() => onSite().catch(() => null)).toMatchObject({ content: bodyOf('新的') });
    }

    await live.flush();
    expect(await onSite()).toMatchObject({ content: bodyOf('新的') });
    expect(live.cachedCopyWaiting()).toBe(false);

    write('，好');
    await live.flush();
    const { updates, content } = await onSite();
    expect([updates.length > 0, content]).toEqual([true, bodyOf('新的，好')]);
  },
);

test('text that could not be sent before its body was closed is added to the heading that a colleague has made of its line', async () => {
  const errors = watchConsoleErrors();
  const { live, close, setCutOff, sendAsColleague, onSite, write } = await openNewBody();
  write('會議記錄：');
  await live.flush();
  const colleague = await openColleague((await onSite()).updates);

  setCutOff(true);
  write('下週再談');
  await live.flush();
  close();
  await errors.expectError('Failed to save an update');
  await sendAsColleague(colleague.makeHeading());
  setCutOff(false);
  const shown = async () => (await openColleague((await onSite()).updates)).html();
  await expect.poll(shown).toBe('<h1>會議記錄：下週再談</h1><p></p>');
});

test('text that is still being sent when its body is closed is added to the heading that a colleague has made of its line', async () => {
  const { live, close, holdSends, sendAsColleague, onSite, write } = await openNewBody();
  write('會議記錄：');
  await live.flush();
  const colleague = await openColleague((await onSite()).updates);

  const release = holdSends();
  write('下週再談');
  void live.flush();
  close();
  await sendAsColleague(colleague.makeHeading());
  await passTime(5000);
  release();
  const shown = async () => (await openColleague((await onSite()).updates)).html();
  await expect.poll(shown).toBe('<h1>會議記錄：下週再談</h1><p></p>');
});

/** Another person's window, which has only received these updates. */
async function openColleague(updates: readonly string[]) {
  const { doc, document, extensions } = createCollabParts({
    person: null,
    channel: null,
    presence: () => null,
    mayEdit: () => true,
  });
  const options = { placeholder: '', undoRedo: false, extras: extensions };
  const editor = new Editor({ extensions: buildExtensions(await loadEditorLibs(), options) });
  onTestFinished(() => editor.destroy());
  document.applyLog(updates);
  return {
    html: () => editor.getHTML(),
    makeHeading() {
      const known = encodeStateVector(doc);
      editor.chain().setTextSelection(1).setHeading({ level: 1 }).run();
      return bytesToBase64(encodeStateAsUpdate(doc, known));
    },
  };
}
