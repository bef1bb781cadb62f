import type { Range } from '@tiptap/core';
import type { ResolvedPos, Node } from '@tiptap/pm/model';
import type { Selection } from '@tiptap/pm/state';

/** The range from the "/" to the caret, and the text in it. */
export interface SlashQuery extends Range {
  query: string;
}

/** Whether a block type can be chosen here: the selection must be a caret outside tables and code. */
export function takesBlockList({ empty, $from }: Selection): boolean {
  return empty && !isInside($from, ({ type }) => Boolean(type.spec.code || type.spec.tableRole));
}

export function slashQueryAt($caret: ResolvedPos): SlashQuery | null {
  if (!$caret.parent.isTextblock) return null;
  const words = $caret.parent.textBetween(0, $caret.parentOffset, undefined, '\ufffc');
  const query = /(?:^|\s)\/([^\s/]*)$/.exec(words)?.[1];
  return query === undefined ? null : { from: $caret.pos - query.length - 1, to: $caret.pos, query };
}

function isInside($pos: ResolvedPos, matches: (node: Node) => boolean): boolean {
  for (let depth = $pos.depth; depth > 0; depth--) if (matches($pos.node(depth))) return true;
  return false;
}
