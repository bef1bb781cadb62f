import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import type { PageBodySource } from '@velmora/core/document/page-body-source';
import type { SeedClaimAnswer } from '@velmora/core/document/seed-claim';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { PageLinks } from '@velmora/editor/page-links/page-links';
import type { EditorBody } from '@velmora/editor/collab/editor-body';

export interface PageLiveBodyOptions {
  pageId: string;
  socket: CollabSocket | null;
  person: PresenceMember;
  mayEdit(): boolean;
  pageLinks: PageLinks;
  /** The requests for this page. They may be called after the page was closed. */
  api: {
    sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
    claimPageSeed(): Promise<SeedClaimAnswer>;
    consumeRemap(): Promise<unknown>;
  };
  saveCachedCopy(json: BodyDoc): Promise<unknown>;
  body: PageBodySource;
  connectivity: Connectivity;
  openedOffline?(): boolean;
  load: PageLoadPart;
  /**
   * Shows that the page is not saved, until `onSaved` is called. `error` is that of the failed request, if there was
   * one.
   */
  onSaveError?(error?: unknown): void;
  onSaved?(): void;
  /** Called after each failed read of the body, until one succeeds. */
  onReadFailed?(error: unknown): void;
  /**
   * Called at most once, if the site refuses the last changes for good after the page was closed. `body` is what the
   * page showed.
   */
  onEditsLost?(error: unknown, body: BodyDoc | undefined): void;
  onBodyLoaded?(): void;
  /** Called just before the editor is replaced with a new one, which reads the body again. */
  onOpensAgain?(): void;
}

export interface PageLoadPart {
  /** Whether the page is read-only, because it is locked or was opened offline. */
  isLocked(): boolean;
  body: EditorBody;
  children?: ChildBlockSteps | null;
}

/** Reads each part from the newest options when it is used. */
export const latestLoad = (latest: () => { load: PageLoadPart }): PageLoadPart => ({
  isLocked: () => latest().load.isLocked(),
  get body() {
    return latest().load.body;
  },
  get children() {
    return latest().load.children;
  },
});
