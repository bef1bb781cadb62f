import type { BodyDoc, BodyNode } from './body-doc';

export interface LoadingBodies {
  /** The body when the log arrived. It contains only what the person had typed so far. */
  typed: BodyDoc | undefined;
  /** The body after the log was inserted. */
  loaded: BodyDoc | undefined;
  now: BodyDoc | undefined;
}

/**
 * A body that was written outside the editor replaces the log, but must not replace what the person typed while it was
 * loading. Returns the typed blocks.
 */
export function typedMeanwhile(newBody: BodyDoc, { typed, loaded, now }: LoadingBodies): BodyNode[] {
  const typedTexts = blockTextsOf(typed);
  const known = new Set([
    '',
    ...blockTextsOf(newBody),
    ...blockTextsOf(loaded).filter((text) => !typedTexts.includes(text)),
  ]);
  return (now?.content ?? []).filter((block) => !known.has(textOf(block)));
}

const blockTextsOf = (body: BodyDoc | undefined) => (body?.content ?? []).map(textOf);

// A stored body may contain values that are not nodes.
const textOf = (node: BodyNode | null): string =>
  node?.text ?? (Array.isArray(node?.content) ? node.content.map(textOf).join('') : '');
