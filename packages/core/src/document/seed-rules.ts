import { isRecord } from '../value/is-record';
import type { BodyDoc } from './body-doc';

// The site keeps a body twice: as a log of Yjs updates, and as a Cached Copy in JSON. Writers outside the editor
// write only the copy, so a window must bring that copy into the log.

/** An empty copy may be only a failed save, so it never replaces a live body. */
export function holdsABody(content: unknown): content is BodyDoc {
  return isRecord(content) && Array.isArray(content.content) && content.content.length > 0;
}

export interface SeedFacts {
  logWasEmpty: boolean;
  content: unknown;
}

/** True even if the person typed while the log was being read: the seed is added beside those words. */
export function shouldSeed({ logWasEmpty, content }: SeedFacts): boolean {
  return logWasEmpty && holdsABody(content);
}

export interface ClaimFacts {
  bodyWrittenOutside: boolean;
  mayEdit: boolean;
  content: unknown;
  /** True for a locked page, and for one opened offline. */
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
