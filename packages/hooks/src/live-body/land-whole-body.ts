import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import { sameBody } from '@velmora/core/document/same-body';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { CachedCopy } from './cached-copy';

export interface LandingHost {
  document: Pick<LiveDocument, 'land'>;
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
}

/** Puts a whole body in: a claimed one, or one restored from the history, which the person may undo. */
export function landWholeBody(host: LandingHost, { body, typed, undoable }: Landing): void {
  const shown = host.readBody();
  if (!shown || sameBody(shown, { ...body, content: [...(body.content ?? []), ...typed] })) return;

  host.aroundLanding(() => host.document.land(body, { typed, undoable }));
  void host.flushUpdate();
  // Saved even if the site holds the same JSON: only this save takes the mark of an outside body off.
  host.cachedCopy.markSaved();
  host.cachedCopy.queueSave(host.readBody());
}
