/*
 * Turns the tokens of an answer into a flat list of React nodes. One pass keeps the set of marks
 * that are open at each point, and each piece of text is drawn by Piece with the marks it met.
 */
import {
  assistantMarkdownTokens,
  type AssistantMark,
} from '@velmora/core/media-editor/image-workspace/assistant-markdown';
import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';

/** An answer with simple Markdown. Bold and other marks may overlap, so each piece of text has a list of marks. */
export function AssistantAnswer({ text }: { text: string }) {
  const open = new Set<AssistantMark>();
  const pieces: ReactNode[] = [];
  for (const [at, token] of assistantMarkdownTokens(text).entries()) {
    // The set is copied because open keeps changing, and the pieces render only after the loop.
    // For the tokens bold, text, italic, text, bold-end, text, the pieces get bold, then bold and
    // italic, then italic.
    if (token.kind === 'text') pieces.push(<Piece key={at} text={token.text} marks={new Set(open)} />);
    else if (token.kind === 'line-break') pieces.push(<br key={at} />);
    else if (token.kind.endsWith('-end')) open.delete(token.kind.slice(0, -4) as AssistantMark);
    else open.add(token.kind);
  }
  return pieces;
}

function Piece({ text, marks }: { text: string; marks: ReadonlySet<AssistantMark> }) {
  // There is one element per piece, chosen in the order code, bold, italic. The classes carry the
  // remaining marks, so bold code is a code element in semibold.
  const Tag = marks.has('code') ? 'code' : marks.has('bold') ? 'strong' : marks.has('italic') ? 'em' : 'span';
  return (
    <Tag
      className={cn(
        marks.has('code') && 'rounded-sm bg-surface-press px-1 font-mono text-code',
        marks.has('bold') ? 'font-semibold' : 'font-normal',
        marks.has('italic') ? 'italic' : 'not-italic',
      )}
    >
      {text}
    </Tag>
  );
}
