import type { BodyDoc } from '@velmora/core/document/body-doc';
import { sameBody } from '@velmora/core/document/same-body';
import type { EditorBody } from '@velmora/editor/collab/editor-body';
import type { CachedCopy } from './cached-copy';

export interface LandingHost {
  body: EditorBody;
  flushUpdate(): Promise<void>;
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
}

/** Puts a whole body in: a claimed one, or one restored from the history, which the person may undo. */
export function landWholeBody(
  { body: access, flushUpdate, cachedCopy }: LandingHost,
  body: BodyDoc | null | undefined,
  options = { undoable: false },
): void {
  const shown = access.readBody();
  if (!shown || !body || sameBody(shown, body)) return;

  access.replaceBody(body, options);
  void flushUpdate();
  // Saved even if the site holds the same JSON: only this save takes the mark of an outside body off.
  cachedCopy.markSaved();
  cachedCopy.queueSave(access.readBody());
}
