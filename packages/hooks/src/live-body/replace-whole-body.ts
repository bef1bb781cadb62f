import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import { sameBody } from '@velmora/core/document/same-body';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { CachedCopy } from './cached-copy';

export interface ReplacementHost {
  document: Pick<LiveDocument, 'replaceBody' | 'holdsRewrite' | 'noteRewrite'>;
  readBody(): BodyDoc | undefined;
  /** Calls `replace`. The page or row with the body can do something before and after it. */
  aroundReplacement(replace: () => void): void;
  flushUpdate(): Promise<void>;
  cachedCopy: Pick<CachedCopy, 'markSaved' | 'queueSave'>;
}

export interface Replacement {
  body: BodyDoc;
  /** Blocks that the person typed while the body was being read. They are added at the end. */
  typed: BodyNode[];
  undoable: boolean;
  /** When the body was read from the site, in ISO form. */
  readAt: string;
}

/**
 * Replaces the whole body by one that was written outside the editor or restored from the history. A restore can be
 * undone.
 */
export function replaceWholeBody(
  host: ReplacementHost,
  { body, typed, undoable, readAt }: Replacement,
): void {
  const { document } = host;
  const shown = host.readBody();
  if (!shown) return;
  // Another window may already have applied this body, but failed to save its copy. It must not be applied again,
  // because people may have changed it since.
  const wasApplied = !undoable && document.holdsRewrite(body);
  if (!wasApplied && sameBody(shown, { ...body, content: [...(body.content ?? []), ...typed] }))
    return document.noteRewrite(body, readAt);

  if (!wasApplied) host.aroundReplacement(() => document.replaceBody(body, { typed, undoable, readAt }));
  void host.flushUpdate();
  // Makes sure that the copy is saved even if the site has the same JSON, because only that save removes the mark of a
  // body that was written outside.
  host.cachedCopy.markSaved();
  host.cachedCopy.queueSave(host.readBody());
}
