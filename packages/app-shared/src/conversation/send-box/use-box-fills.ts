import { filledWith } from '@velmora/core/conversation/send-box/box-words';
import {
  type EditDraft,
  editDraftFor,
  type StarterPromptPick,
} from '@velmora/core/conversation/send-box/edit-draft';
import { useState } from 'react';

export interface BoxFillSources {
  /** Words that the box opens with. */
  initialMessage?: string | null;
  editDraft?: EditDraft | null;
  conversationId: string | null;
  starterPromptPick?: StarterPromptPick | null;
}

export interface BoxFills {
  count: number;
  /** What the newest fill put into the box. */
  filled: string;
  /** What was typed in the box before, and has no other place now. */
  replaced: string;
  /** The start of the edit draft whose words the box took, for as long as it has stayed on that conversation. */
  filledDraftStart: number | null;
}

/**
 * Replaces the box's words when one of the sources brings new ones. A draft or a prompt that was already held
 * when the box appeared is not new. `fill` is called while rendering, so it must set the caller's own state.
 */
export function useBoxFills(sources: BoxFillSources, words: string, fill: (words: string) => void): BoxFills {
  const { initialMessage, editDraft, conversationId, starterPromptPick } = sources;
  const now = {
    initialMessage,
    conversationId,
    startedAt: editDraft?.startedAt,
    pickedAt: starterPromptPick?.pickedAt,
  };
  const [seen, setSeen] = useState(now);
  const [fills, setFills] = useState<BoxFills>(() => ({
    count: 0,
    filled: '',
    replaced: '',
    // A box that opens with the words it was left with goes on with their edit.
    filledDraftStart: words === '' ? null : (editDraftFor(editDraft, conversationId)?.startedAt ?? null),
  }));
  const [hasOpened, setHasOpened] = useState(!initialMessage);

  const isNew = (key: keyof typeof now) => now[key] !== seen[key];
  const take = (filled: string, filledDraftStart: number | null = null) => {
    const isTyped = words.trim() !== '' && words !== fills.filled && words !== filled;
    fill(filled);
    setFills({ count: fills.count + 1, filled, replaced: isTyped ? words : '', filledDraftStart });
  };

  if (
    !hasOpened ||
    isNew('initialMessage') ||
    isNew('conversationId') ||
    isNew('startedAt') ||
    isNew('pickedAt')
  ) {
    setSeen(now);
    setHasOpened(true);
    const draft = editDraftFor(editDraft, conversationId);
    if (starterPromptPick && isNew('pickedAt')) take(starterPromptPick.words);
    else if (draft && isNew('startedAt')) {
      if (draft.content === null) setFills({ ...fills, filledDraftStart: draft.startedAt });
      else take(draft.content, draft.startedAt);
    } else if (initialMessage && (!hasOpened || isNew('initialMessage'))) take(filledWith(initialMessage));
    else if (isNew('conversationId')) setFills({ ...fills, filledDraftStart: null });
  }
  return fills;
}
