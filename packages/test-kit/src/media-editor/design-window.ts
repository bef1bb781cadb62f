import { systemTimers } from '@velmora/core/time/timers';
import type { HttpClient } from '@velmora/core/http/http-client';
import { IMAGE_EDITOR_DRAFT_KEY } from '@velmora/core/media-editor/image-editor-draft';
import { createListeners } from '@velmora/core/async/listeners';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { createEditFileList } from '@velmora/hooks/media-editor/image-editor/edit-file-list';
import { createEditFilePersistence } from '@velmora/hooks/media-editor/image-editor/edit-file-persistence';
import { createEditorHistory } from '@velmora/hooks/media-editor/image-editor/editor-history';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { onTestFinished } from 'vitest';
import { createHandTimers } from '../hand-timers';
import { textLayer } from './image-layers';

export interface DesignWindowParts {
  http: HttpClient;
  /** The local storage, which the next window on the same device gets too. */
  storage: Map<string, string>;
  /** The person's answer when work could not be saved. */
  leave?(question: string): boolean;
}

/** A window of the program in which a person edits designs. The test controls its clock. */
export function openDesignWindow({ http, storage, leave = () => false }: DesignWindowParts) {
  const timers = createHandTimers();
  const inTurn = createOneAfterAnother();
  const starts = createListeners();
  const said: string[] = [];
  const asked: string[] = [];
  let isClosed = false;
  let isSigningOut = false;
  // A request may still be under way when the test closes its site.
  onTestFinished(() => void (isClosed = true));

  /** Requests may still reach the site after the window has closed, but their responses are ignored. */
  const whileOpen = async <Answer>(request: Promise<Answer>): Promise<Answer> => {
    const end = () => (isClosed ? new Promise<never>(() => {}) : null);
    const answer = await request.catch(async (error: unknown) => {
      await end();
      throw error;
    });
    await end();
    return answer;
  };
  const writeInTurn = createOneAfterAnother<string>();
  const httpWhileOpen: HttpClient = {
    ...http,
    inTurn: (thing, write) => writeInTurn(write, thing),
    timers: systemTimers,
    json: (...request: Parameters<HttpClient['json']>) => whileOpen(http.json(...request)),
    send: (...request: Parameters<HttpClient['send']>) => whileOpen(http.send(...request)),
  } as HttpClient;
  const memory: LocalMemory = {
    read: (key) => storage.get(key) ?? null,
    write(key, value) {
      if (!isClosed) storage.set(key, value);
    },
    keys: () => [...storage.keys()],
    forget: (key) => void storage.delete(key),
  };

  const openEditor = () => {
    const editor = createImageEditorStore();
    const persistence = createEditFilePersistence({
      http: httpWhileOpen,
      memory,
      editor,
      inTurn,
      starts,
      timers,
      notify: (words) => (said.push(words), () => {}),
      askToConfirm: { ask: async (question) => (asked.push(question), leave(question)) },
      signOutHasBegun: () => isSigningOut,
    });
    const history = createEditorHistory({ editor, timers, ...persistence });
    const list = createEditFileList({
      http: httpWhileOpen,
      editor,
      persistence,
      history: history.getState(),
    });
    persistence.onDataLoaded(history.getState().initialize);
    const stops = [history.getState().start(), persistence.start()];
    const state = editor.getState;
    return {
      editor,
      state,
      persistence,
      history,
      list,
      opening: { editor, history: history.getState(), list, persistence, timers },
      /** The ids of the layers on the canvas. */
      shown: () => state().layers.map(({ id }) => id),
      draw: (id: string) => state().addLayer(textLayer({ id })),
      /** Leaves for another tab of the media editor. */
      leaveTab: () => stops.toReversed().forEach((stop) => stop()),
    };
  };

  const turn = async (ms: number) => {
    await timers.pass(ms);
    await new Promise(setImmediate);
  };

  /** Moves the clock on until the work has ended. */
  async function finish<Result>(work: Promise<Result>): Promise<Result> {
    let hasEnded = false;
    const end = () => void (hasEnded = true);
    work.then(end, end);
    while (!hasEnded) await turn(10);
    return work;
  }

  return {
    timers,
    said,
    asked,
    openEditor,
    draft: () => JSON.parse(storage.get(IMAGE_EDITOR_DRAFT_KEY) ?? 'null') as { unsaved: boolean } | null,
    finish,
    /** Runs the timers that are waiting, and waits for the requests that follow. */
    async settle() {
      for (let round = 0; round < 3; round += 1) {
        await turn(1000);
        await finish(inTurn(() => {}));
      }
    },
    beginSignOut: () => void (isSigningOut = true),
    close(editor: { persistence: { writeDraft(): boolean } } | null) {
      const mayClose = editor?.persistence.writeDraft() ?? true;
      isClosed = true;
      return mayClose;
    },
  };
}
