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
  /** The requests of this page. They may still be called after the page has closed. */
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
  /** The page shows its save line from `onSaveError` until `onSaved`. `error` is that of the failed send, if any. */
  onSaveError?(error?: unknown): void;
  onSaved?(): void;
  /** The page has closed, and the site refused its last edits for good. `body` is what it showed. Called once at most. */
  onEditsLost?(error: unknown, body: BodyDoc | undefined): void;
  onBodyLoaded?(): void;
}

export interface PageLoadPart {
  /** True when the page is read-only: locked, or opened offline. */
  isLocked(): boolean;
  body: EditorBody;
  children?: ChildBlockSteps | null;
}

export const latestLoad = (latest: () => { load: PageLoadPart }): PageLoadPart => ({
  isLocked: () => latest().load.isLocked(),
  get body() {
    return latest().load.body;
  },
  get children() {
    return latest().load.children;
  },
});
