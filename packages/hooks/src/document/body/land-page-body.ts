import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import { sameBody } from '@velmora/core/document/same-body';
import type { EditorBody } from '@velmora/editor/collab/editor-body';
import type { CachedCopy } from '../../live-body/cached-copy';

export interface LandingHost {
  pageId: string;
  body: EditorBody;
  children: ChildBlockSteps;
  flushUpdate(): Promise<void>;
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
}

/** Puts a whole body in: a claimed one, or one restored from the history, which the person may undo. */
export function landPageBody(
  { pageId, body: access, children, flushUpdate, cachedCopy }: LandingHost,
  body: BodyDoc | null | undefined,
  options = { undoable: false },
): void {
  const shown = access.readBody();
  if (!shown || !body || sameBody(shown, body)) return;

  const childIds = children.pages().flatMap((page) => (page.parent_id === pageId ? [page.id] : []));
  children.ignoreDuring(() => {
    access.replaceBody(body, options);
    children.addBlocksFor(childIds);
  });
  children.syncKnown();
  void flushUpdate();
  // Saved even if the site holds the same JSON: only this save takes the mark of an outside body off.
  cachedCopy.markSaved();
  cachedCopy.queueSave(access.readBody());
}
