import type { Range } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { type EditorState, TextSelection, type Transaction } from '@tiptap/pm/state';
import { changedLines, type Line, textOfLine } from './carets/moved-words';

/** So many letters in front of the word tell where it belongs. */
const LEAD = 4;

export interface ComposedWord {
  /** Notes what the word reads now. Colleagues see each of these drafts. */
  note(state: EditorState): void;
  /**
   * A colleague who split, joined or retyped the line meanwhile copied it with a draft in it, and the finished word
   * was left behind or deleted. Returns the change that puts the word in the draft's place.
   */
  restore(before: Node, state: EditorState): Transaction | null;
}

/** Follows the word that an input method begins at the selection. */
export function followComposedWord({ selection: { $from, $to } }: EditorState): ComposedWord | null {
  if (!$from.parent.isTextblock || !$from.sameParent($to)) return null;
  const lineStart = $from.start();
  const lead = textOfLine($from.parent).slice(0, $from.parentOffset).slice(-LEAD);
  const lettersBehind = $to.parent.content.size - $to.parentOffset;
  /** The newest first. Null once the person has left the line. */
  let drafts: string[] | null = [''];

  return {
    note({ selection: { $head } }) {
      if ($head.start() !== lineStart) drafts = null;
      const line = textOfLine($head.parent);
      drafts?.unshift(line.slice($from.parentOffset, line.length - lettersBehind));
    },

    restore(before, { doc, selection: { $head }, tr }) {
      const word = drafts?.[0];
      if (!word) return null;
      const upToCaret = textOfLine($head.parent).slice(0, $head.parentOffset);
      const survived = upToCaret.endsWith(word);
      if (upToCaret.endsWith(lead + word)) return null;

      const lines = changedLines(before, doc).filter(({ start }) => !survived || start !== $head.start());
      // A word that was never sent leaves no draft, only its lead.
      const stale =
        findDraft(lines, lead, drafts!.filter(Boolean)) ?? (survived ? null : findDraft(lines, lead, ['']));
      if (stale) {
        tr.insertText(word, stale.from, stale.to);
        const leftBehind = tr.mapping.map($head.pos, -1);
        tr.setSelection(TextSelection.create(tr.doc, stale.from + word.length));
        return survived ? tr.delete(leftBehind - word.length, leftBehind) : tr;
      }
      return lines.some(({ text }) => text.includes(word)) || survived ? null : tr.insertText(word);
    },
  };
}

/** Looks for a draft behind the whole lead, then behind ever shorter ends of it: a split may have cut it. */
function findDraft(lines: readonly Line[], lead: string, drafts: readonly string[]): Range | null {
  for (const draft of drafts) {
    const line = lines.find(({ text }) => lead + draft !== '' && text.includes(lead + draft));
    if (!line) continue;
    const from = line.start + line.text.indexOf(lead + draft) + lead.length;
    return { from, to: from + draft.length };
  }
  return lead.length > 1 ? findDraft(lines, lead.slice(1), drafts) : null;
}
