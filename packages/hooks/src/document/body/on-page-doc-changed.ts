import type { BodyDoc } from '@velmora/core/document/body-doc';
import { isUndoOrRedo } from '@velmora/core/document/body-transaction';
import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import type { CachedCopy } from '../../live-body/cached-copy';

export interface PageDocChange {
  editor: { getJSON(): unknown };
  transaction: unknown;
}

export interface PageDocChangeParts {
  isRemoteChange(transaction: unknown): boolean;
  cachedCopy: Pick<CachedCopy, 'queueRead'>;
  children?: Pick<ChildBlockSteps, 'onUpdate'> | null;
}

/** A change is sent to all windows, but only the window in which it was made saves the Cached Copy. */
export function onPageDocChanged({ editor, transaction }: PageDocChange, parts: PageDocChangeParts): void {
  const isLocal = !parts.isRemoteChange(transaction);
  if (isLocal || isUndoOrRedo(transaction)) parts.cachedCopy.queueRead(() => editor.getJSON() as BodyDoc);
  // For the child pages, an undo does not count as a local change, because undoing a new link must not delete its page.
  parts.children?.onUpdate(isLocal, transaction);
}
