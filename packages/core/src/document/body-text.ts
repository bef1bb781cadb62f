import type { BodyNode } from './body-doc';

const INLINE_TYPES = ['text', 'hardBreak'];

/** The text of a body, with a line for each block. */
export function bodyTextOf({ type, text, content = [] }: BodyNode): string {
  if (type === 'hardBreak') return '\n';
  const isOneBlock = content.some((child) => INLINE_TYPES.includes(child.type));
  return text ?? content.map(bodyTextOf).join(isOneBlock ? '' : '\n');
}
