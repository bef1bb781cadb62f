import { Editor } from '@tiptap/core';
import * as requests from '@velmora/core/document/page-requests';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { editorBody } from '@velmora/editor/collab/editor-body';
import { buildExtensions } from '@velmora/editor/content-editor/build/build-extensions';
import { loadEditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { expect, onTestFinished, test } from 'vitest';
import { joinBodyChannel } from './body-channel';
import { createLiveBody } from './live-body';
import { createOwedSends } from './owed-sends';

/** The body of an item that is only created on the site when its first text is saved, like a table row. */
async function openNewBody() {
  const { http, socket: holder } = await openDevice();
  const socket = await holder.ready();
  const made: { id?: string; editor: Editor | null } = { editor: null };
  const id = () => made.id!;
  const live = createLiveBody({
    lane: () => 'new-body',
    person: null,
    connectivity: createWebConnectivity(),
    owed: createOwedSends({ signOutHasBegun: () => false }),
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
      made.id ??= (await requests.createPage(http)).id;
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
    sendUpdate: (payload, socketId) => requests.sendPageUpdate(http, id(), payload, socketId),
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
