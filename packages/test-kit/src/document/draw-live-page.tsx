import type { Editor } from '@tiptap/core';
import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import { type PageBodySource, siteOnlyPageBody } from '@velmora/core/document/page-body-source';
import * as requests from '@velmora/core/document/page-requests';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { editorBody } from '@velmora/editor/collab/editor-body';
import { NO_PAGE_LINKS } from '@velmora/editor/page-links/page-links';
import { onPageDocChanged } from '@velmora/hooks/document/body/on-page-doc-changed';
import type { PageLiveBody } from '@velmora/hooks/document/body/page-live-body';
import { usePageLiveBody } from '@velmora/hooks/document/body/use-page-live-body';
import { HttpClientContext, useHttpClient } from '@velmora/hooks/http/http-client-context';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { expect, onTestFinished } from 'vitest';
import { render } from 'vitest-browser-react';
import { outlineOf } from '../editor/body-outline';
import { createHandAdapter, type createEditorSetting } from '../editor/draw-editor';
import type { Device } from '../site/open-device';

export interface LivePageOptions {
  mayEdit?: boolean;
  /** Where the body is read from. Only the site, if not given. */
  body?: PageBodySource;
  children?: ChildBlockSteps;
}

interface DrawnParts {
  editor: Editor | null;
  liveBody: PageLiveBody | null;
  saveFails: boolean;
}

const connectivity = createWebConnectivity();

/** A page's live body in a real editor, over a device's real socket, without the document app around it. */
export async function drawLivePage(
  { wrapper }: ReturnType<typeof createEditorSetting>,
  device: Device,
  pageId: string,
  { mayEdit = true, body, children }: LivePageOptions = {},
) {
  const drawn: DrawnParts = { editor: null, liveBody: null, saveFails: false };
  const source = body ?? siteOnlyPageBody(pageId, (id) => requests.readPageUpdates(device.http, id));
  const { id, name } = device.startUp.currentUser;
  const screen = await render(
    <PageServicesContext value={device.pageServices}>
      <HttpClientContext value={device.http}>
        <PageLeaveScope>
          <LivePage
            pageId={pageId}
            socket={await device.socket.ready()}
            person={{ id: String(id), name }}
            mayEdit={mayEdit}
            body={source}
            steps={children}
            editor={() => drawn.editor}
            onDrawn={(more) => Object.assign(drawn, more)}
          />
        </PageLeaveScope>
      </HttpClientContext>
    </PageServicesContext>,
    { wrapper },
  );
  onTestFinished(() => screen.unmount());
  await expect.poll(() => drawn.liveBody).not.toBeNull();
  const [editor, liveBody] = [drawn.editor!, drawn.liveBody!];

  return {
    editor,
    liveBody,
    close: () => screen.unmount(),
    lines: () => outlineOf(drawn.editor!).filter((line) => line !== ''),
    saveFails: () => drawn.saveFails,
    loaded: () => expect.poll(() => liveBody.getState().bodyLoaded).toBe(true),
    /** Adds words at the end of the body. */
    write(words: string) {
      const { view, state } = drawn.editor!;
      view.dispatch(state.tr.insertText(words, state.doc.content.size - 1));
    },
  };
}

interface LivePageProps {
  pageId: string;
  socket: CollabSocket;
  person: PresenceMember;
  mayEdit: boolean;
  body: PageBodySource;
  steps?: ChildBlockSteps;
  editor(): Editor | null;
  onDrawn(more: Partial<DrawnParts>): void;
}

function LivePage({ mayEdit, editor, onDrawn, steps, ...options }: LivePageProps) {
  const { pageId } = options;
  const http = useHttpClient();
  const { parts, liveBody, attach } = usePageLiveBody({
    ...options,
    connectivity,
    pageLinks: NO_PAGE_LINKS,
    mayEdit: () => mayEdit,
    api: {
      sendUpdate: (payload, socketId) => requests.sendPageUpdate(http, pageId, payload, socketId),
      claimPageSeed: () => requests.claimPageSeed(http, pageId),
      consumeRemap: () => requests.consumePageRemap(http, pageId),
    },
    saveCachedCopy: (json) => requests.savePageContent(http, pageId, json),
    load: { isLocked: () => false, body: editorBody(editor), children: steps },
    onSaveError: () => onDrawn({ saveFails: true }),
    onSaved: () => onDrawn({ saveFails: false }),
  });
  if (!parts || !liveBody) return null;

  return (
    <ContentEditor
      docMode="collab"
      editable={mayEdit}
      adapter={createHandAdapter()}
      extraExtensions={parts.extensions}
      onDocChanged={(change) => onPageDocChanged(change, liveBody)}
      onReady={(ready) => {
        onDrawn({ editor: ready, liveBody });
        attach();
      }}
    />
  );
}
