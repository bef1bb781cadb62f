import { isRecord } from '../value/is-record';
import type { BodyDoc } from './body-doc';

// The site stores a body twice: as a log of Yjs updates, and as a JSON copy. If an agent or a workflow rewrites the
// whole body, it changes only the copy, so the next window that opens the body must insert the copy into the log.

/** An empty copy may be the result of a failed save, so it never replaces the body. */
export function holdsABody(content: unknown): content is BodyDoc {
  return isRecord(content) && Array.isArray(content.content) && content.content.length > 0;
}

export interface SeedFacts {
  logWasEmpty: boolean;
  content: unknown;
}

/** Also true if the person typed while the log was being read. The copy is then added to the typed text. */
export function shouldSeed({ logWasEmpty, content }: SeedFacts): boolean {
  return logWasEmpty && holdsABody(content);
}

export interface ClaimFacts {
  bodyWrittenOutside: boolean;
  mayEdit: boolean;
  content: unknown;
  /** True for a locked page, and for one that was opened offline. */
  writesNothing?: boolean;
}

export function shouldClaimSeed({
  bodyWrittenOutside,
  mayEdit,
  content,
  writesNothing = false,
}: ClaimFacts): boolean {
  return bodyWrittenOutside && mayEdit && holdsABody(content) && !writesNothing;
}
