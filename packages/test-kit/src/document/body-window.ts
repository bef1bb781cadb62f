import { getSchema } from '@tiptap/core';
import { PAGE_UPDATED } from '@velmora/core/document/page-channel';
import * as requests from '@velmora/core/document/page-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { systemTimers } from '@velmora/core/time/timers';
import { bodyOfLog } from '@velmora/editor/collab/body-of-log';
import { buildExtensions } from '@velmora/editor/content-editor/build/build-extensions';
import { loadEditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import type { BackgroundSender } from '@velmora/hooks/live-body/background-sender';
import { createLiveBody, type LiveBody } from '@velmora/hooks/live-body/live-body';
import { vi } from 'vitest';
import * as Y from 'yjs';
import type { createHandRoom } from '../editor/hand-room';
import { createHandConnectivity } from '../hand-connectivity';
import type { HandTimers } from '../hand-timers';

const libs = await loadEditorLibs();

export interface BodyWindowParts {
  http: HttpClient;
  room: ReturnType<typeof createHandRoom>;
  backgroundSender: BackgroundSender;
  timers: HandTimers;
}

/** A window with the body of a page. In place of an editor, the test writes into the shared document. */
export async function openBodyWindow(id: string, { http, room, backgroundSender, timers }: BodyWindowParts) {
  vi.spyOn(systemTimers, 'now').mockImplementation(timers.now);
  const channel = room.join(crypto.randomUUID());
  const parts = () => live.getState().parts!;
  const readBody = () => bodyOfLog([bytesToBase64(Y.encodeStateAsUpdate(parts().doc))], schema) ?? undefined;
  const readSite = () => requests.readPageUpdates(http, id);
  const live: LiveBody = createLiveBody({
    queueName: () => id,
    person: null,
    connectivity: createHandConnectivity(),
    backgroundSender,
    timers,
    updatedEvent: PAGE_UPDATED,
    joinChannel: () => ({ channel, presence: null, writers: { stop() {} } as never, leave() {} }),
    source: {
      async load(draw) {
        const loaded = await readSite();
        draw(loaded.updates);
        return loaded;
      },
      readSite,
    },
    socketId: () => undefined,
    sendUpdate: (payload) => requests.sendPageUpdate(http, id, payload, undefined),
    claimSeed: () => requests.claimPageSeed(http, id),
    saveCachedCopy: (json) => requests.savePageContent(http, id, json),
    readBody,
    mayEdit: () => true,
    isReadOnly: () => false,
    openedOffline: () => false,
    onReadFailed() {},
    openAgain() {},
  });
  live.join();
  await live.build();
  const { doc, extensions } = parts();
  const schema = getSchema(buildExtensions(libs, { placeholder: '', undoRedo: false, extras: extensions }));
  const itself = extensions.find(({ name }) => name === 'liveDocument')!;
  const begin = itself.config.onBeforeCreate as (this: { editor: { schema: typeof schema } }) => void;
  begin.call({ editor: { schema } });
  live.attach();

  const body = doc.getXmlFragment('default');
  const lines = () =>
    (readBody()?.content ?? []).map(({ content = [] }) => content.map(({ text }) => text).join(''));
  return {
    live,
    lines,
    write(words: string) {
      const line = new Y.XmlElement('paragraph');
      line.insert(0, [new Y.XmlText(words)]);
      body.push([line]);
      live.cachedCopy.queueRead(readBody);
    },
    erase(words: string) {
      const at = lines().indexOf(words);
      if (at < 0) return false;
      body.delete(at);
      live.cachedCopy.queueRead(readBody);
    },
  };
}
