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

/**
 * Only the window in which a change was made saves the Cached Copy for it. The change itself reaches the log through
 * the sync.
 */
export function onPageDocChanged({ editor, transaction }: PageDocChange, parts: PageDocChangeParts): void {
  const isLocal = !parts.isRemoteChange(transaction);
  if (isLocal || isUndoOrRedo(transaction)) parts.cachedCopy.queueRead(() => editor.getJSON() as BodyDoc);
  // To the children an undo is not local: taking back a new link must not delete the page behind it.
  parts.children?.onUpdate(isLocal, transaction);
}
