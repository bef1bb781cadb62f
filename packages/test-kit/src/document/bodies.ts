import type { BodyDoc } from '@velmora/core/document/body-doc';

/** A body of one paragraph for each line. */
export const bodyOf = (...lines: string[]): BodyDoc => ({
  type: 'doc',
  content: lines.map((text) => ({ type: 'paragraph', ...(text && { content: [{ type: 'text', text }] }) })),
});
