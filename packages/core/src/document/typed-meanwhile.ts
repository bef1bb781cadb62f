import type { BodyDoc, BodyNode } from './body-doc';

export interface LoadingBodies {
  /** What the person had typed when the log arrived. */
  typed: BodyDoc | undefined;
  /** The body once the log and the load steps were in it. */
  loaded: BodyDoc | undefined;
  now: BodyDoc | undefined;
}

/**
 * A body written outside the editor replaces what the log holds, but not what the person typed while it loaded.
 * Returns those blocks.
 */
export function typedMeanwhile(landing: BodyDoc, { typed, loaded, now }: LoadingBodies): BodyNode[] {
  const typedTexts = blockTextsOf(typed);
  const known = new Set([
    '',
    ...blockTextsOf(landing),
    ...blockTextsOf(loaded).filter((text) => !typedTexts.includes(text)),
  ]);
  return (now?.content ?? []).filter((block) => !known.has(textOf(block)));
}

const blockTextsOf = (body: BodyDoc | undefined) => (body?.content ?? []).map(textOf);

// A stored body is outside input: anything may stand where a node should.
const textOf = (node: BodyNode | null): string =>
  node?.text ?? (Array.isArray(node?.content) ? node.content.map(textOf).join('') : '');
