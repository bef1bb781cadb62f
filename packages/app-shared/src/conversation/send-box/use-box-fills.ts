import { filledWith } from '@velmora/core/conversation/send-box/box-words';
import {
  type EditDraft,
  editDraftFor,
  type StarterPromptPick,
} from '@velmora/core/conversation/send-box/edit-draft';
import { useState } from 'react';

export interface BoxFillSources {
  /** The initial text of the box. */
  initialMessage?: string | null;
  editDraft?: EditDraft | null;
  conversationId: string | null;
  starterPromptPick?: StarterPromptPick | null;
}

export interface BoxFills {
  count: number;
  /** The text that was put into the box last. */
  filled: string;
  /** The text that was typed before, and is not stored elsewhere. */
  replaced: string;
  /** Identifies the edit draft whose text is in the box, as long as its conversation stays open. */
  filledDraftStart: number | null;
}

/**
 * Replaces the text of the box when one of the sources has a new one. A draft or prompt that existed before the box was
 * mounted is not new. `fill` is called during the render, so it must set the caller's own state.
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
    // If the box opens with its kept text, that text still belongs to the edit.
    filledDraftStart: words === '' ? null : (editDraftFor(editDraft, conversationId)?.startedAt ?? null),
  }));
  const [hasOpened, setHasOpened] = useState(!initialMessage);

  const isNew = (key: keyof typeof now) => now[key] !== seen[key];
  const fillBox = (filled: string, filledDraftStart: number | null = null) => {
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
    if (starterPromptPick && isNew('pickedAt')) fillBox(starterPromptPick.words);
    else if (draft && isNew('startedAt')) {
      if (draft.content === null) setFills({ ...fills, filledDraftStart: draft.startedAt });
      else fillBox(draft.content, draft.startedAt);
    } else if (initialMessage && (!hasOpened || isNew('initialMessage'))) fillBox(filledWith(initialMessage));
    else if (isNew('conversationId')) setFills({ ...fills, filledDraftStart: null });
  }
  return fills;
}
