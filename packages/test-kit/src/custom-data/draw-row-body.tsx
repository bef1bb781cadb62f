/*
 * Mounts the body editor of one table row on the services of a given device, so that tests can
 * type in it, hide, show and close it. `makeRowBox` prepares the row and its modal first, then
 * `RowBox` renders inside the app's contexts. The component reports its editor and body screen
 * into one shared object, and the returned functions read that object when they are called, so
 * they see the latest values. A test that starts with the body hidden has to show it before it
 * uses the editor.
 */
import type { Editor } from '@tiptap/core';
import { RowBody } from '@velmora/app-shared/custom-data-modal/row-body/row-body';
import {
  useRowModalBody,
  type RowModalBodyScreen,
} from '@velmora/app-shared/custom-data-modal/row-body/use-row-modal-body';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { createQuickStart } from '@velmora/core/workspace/quick-start';
import { useRowBodySeed } from '@velmora/hooks/custom-data/row-body/use-row-body-seed';
import { HttpClientContext } from '@velmora/hooks/http/http-client-context';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { createShellServices } from '@velmora/shell/services/create-shell-services';
import { WorkspacePageContext } from '@velmora/shell/services/workspace-page-context';
import { WorkspaceServicesContext } from '@velmora/shell/services/workspace-services-context';
import { rowBodyCacheOver } from '@velmora/sync/custom-table/row-body-cache-over';
import { useEffect, type ReactNode } from 'react';
import { expect, onTestFinished } from 'vitest';
import { render } from 'vitest-browser-react';
import { outlineOf } from '../editor/body-outline';
import type { createEditorSetting } from '../editor/draw-editor';
import type { Device } from '../site/open-device';
import { makeRowBox, type MadeRowBoxOptions } from './open-row-box';

export interface DrawRowBodyOptions extends Omit<MadeRowBoxOptions, 'http'> {
  /** Called after the row was read and before the dialog is first rendered. */
  beforeDraw?(): void;
  /** Whether the field 內容 is hidden at first. */
  hidden?: boolean;
}

type Box = Awaited<ReturnType<typeof makeRowBox>>;
interface DrawnParts {
  editor: Editor | null;
  body: RowModalBodyScreen | null;
}

/** The dialog of one row with its body in a real editor, over a device's real socket, and without other fields. */
export async function drawRowBody(
  { wrapper }: ReturnType<typeof createEditorSetting>,
  device: Device,
  { hidden = false, beforeDraw, ...options }: DrawRowBodyOptions,
) {
  const { http, startUp, pageServices, socket, store } = device;
  const drawn: DrawnParts = { editor: null, body: null };
  // The box is made before the component exists, so it calls through this object. Until `RowBox`
  // has mounted and put in the real writer, a seed goes nowhere.
  const seed = { write: (_text: string) => {} };
  const services = createShellServices(startUp, {
    http,
    connectivity: createWebConnectivity(),
    buildSocket: socket.ready,
    rowBodyCache: rowBodyCacheOver(store),
    signOut: async () => 'signed-out',
    signOutHasBegun: pageServices.signOutHasBegun,
    // A real reload would end the page that the test runs in.
    reload() {},
  });
  const box = await makeRowBox({
    http,
    // Looked up at each call, because the socket may have no id yet when the box is made.
    socketId: () => services.socket.current()?.socketId() ?? null,
    seedBody: (text) => seed.write(text),
    ...options,
  });

  const page = {
    pageData: startUp,
    appTitle: 'Velmora',
    bootPath: '/',
    openPageId: null,
    quickStart: createQuickStart(),
  };
  const around = (drawn: ReactNode) => (
    <PageServicesContext value={pageServices}>
      <WorkspacePageContext value={page}>
        <WorkspaceServicesContext value={services.workspace}>
          <HttpClientContext value={http}>
            <PageLeaveScope>{drawn}</PageLeaveScope>
          </HttpClientContext>
        </WorkspaceServicesContext>
      </WorkspacePageContext>
    </PageServicesContext>
  );
  // `Object.assign` merges each report, so one that carries only the editor leaves the body in
  // place.
  const rowBox = (bodyShown: boolean) =>
    around(
      <RowBox
        box={box}
        bodyShown={bodyShown}
        onDrawn={(more) => void Object.assign(drawn, more)}
        seedWith={(write) => (seed.write = write)}
      />,
    );
  beforeDraw?.();
  const screen = await render(rowBox(!hidden), { wrapper });
  onTestFinished(() => screen.unmount());
  // With a hidden body no editor is waited for, since `RowBody` is not rendered until
  // `show(true)`.
  if (!hidden) await expect.poll(() => drawn.editor).not.toBeNull();

  return {
    ...box,
    toasts: services.toasts,
    editor: () => drawn.editor!,
    body: () => drawn.body!,
    show: (bodyShown: boolean) => screen.rerender(rowBox(bodyShown)),
    lines: () => outlineOf(drawn.editor!).filter((line) => line !== ''),
    loaded: () => expect.poll(() => drawn.body?.bodyLoaded).toBe(true),
    /** Adds words at the end of the body. */
    write(words: string) {
      const { state, view } = drawn.editor!;
      // The last position inside the final block: a body of one paragraph 「ab」 has content size 4,
      // and 3 lies right after the b. Position 4 would be outside the paragraph.
      view.dispatch(state.tr.insertText(words, state.doc.content.size - 1));
    },
    /** Closes the dialog without a question, as the browser's Back button does. */
    async closeWithoutAsking() {
      // When React removes the real dialog, the row's last changes are sent before its body is stopped.
      const sent = box.modal.sendLastChanges();
      await screen.unmount();
      await sent;
    },
  };
}

interface RowBoxProps {
  box: Box;
  bodyShown: boolean;
  onDrawn(more: Partial<DrawnParts>): void;
  seedWith(write: (text: string) => void): void;
}

function RowBox({ box: { modal, page }, bodyShown, onDrawn, seedWith }: RowBoxProps) {
  const seed = useRowBodySeed();
  // The writer is handed over before the modal opens, so that a text seeded during the opening
  // finds it.
  useEffect(() => {
    seedWith(seed.seedBody);
    modal.open();
  }, [modal, seed, seedWith]);
  // Hooks must run in each render, so hiding the body keeps this call and drops only the `RowBody`
  // element.
  const body = useRowModalBody(modal, page.row, bodyShown, (editor) => {
    onDrawn({ editor });
    seed.editorReady(editor);
  });
  // Without a dependency list this runs after each render, which keeps `body()` at the newest
  // screen and lets `loaded()` see `bodyLoaded` turn true.
  useEffect(() => onDrawn({ body }));
  return bodyShown && <RowBody body={body} />;
}
