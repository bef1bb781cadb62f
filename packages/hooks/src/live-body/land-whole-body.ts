import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import { sameBody } from '@velmora/core/document/same-body';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { CachedCopy } from './cached-copy';

export interface LandingHost {
  document: Pick<LiveDocument, 'land' | 'holdsRewrite' | 'noteRewrite'>;
  readBody(): BodyDoc | undefined;
  /** Runs `putIn`, with the host's own steps around it. */
  aroundLanding(putIn: () => void): void;
  flushUpdate(): Promise<void>;
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
}

export interface Landing {
  body: BodyDoc;
  /** Blocks that the person typed while it was on its way. They stay, behind it. */
  typed: BodyNode[];
  undoable: boolean;
  /** When it was written outside the editor, if the site tells. */
  writtenAt?: string | null;
}

/** Puts a whole body in: a claimed one, or one restored from the history, which the person may undo. */
export function landWholeBody(host: LandingHost, { body, typed, undoable, writtenAt }: Landing): void {
  const { document } = host;
  const shown = host.readBody();
  if (!shown) return;
  // Another window may have put this body in already, and failed to save the copy. People may have written in it
  // since, so it must not be put in again.
  const isLanded = writtenAt ? document.holdsRewrite(writtenAt) : false;
  if (!isLanded && sameBody(shown, { ...body, content: [...(body.content ?? []), ...typed] })) {
    if (writtenAt) document.noteRewrite(writtenAt);
    return;
  }

  if (!isLanded) host.aroundLanding(() => document.land(body, { typed, undoable, writtenAt }));
  void host.flushUpdate();
  // Saved even if the site holds the same JSON: only this save takes the mark of an outside body off.
  host.cachedCopy.markSaved();
  host.cachedCopy.queueSave(host.readBody());
}
