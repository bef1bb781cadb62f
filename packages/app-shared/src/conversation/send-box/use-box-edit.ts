import { type EditDraft, editDraftFor } from '@velmora/core/conversation/send-box/edit-draft';
import type { PickedItem, PickedUploadsState } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useLayoutEffect, useState } from 'react';
import type { StoreApi } from 'zustand';
import { useLostWordsToast } from '../../toast/use-lost-words-toast';
import { pickedItemOf, removeAssets } from './attachments/send-box-uploads';

/** The edit of an earlier message. The next send replaces that message, and the line above the text says so. */
export interface BoxEdit {
  replacesMessageId: string;
  /** The text of the message as it was. */
  original: string;
  /** Called when the edit was sent or given up. The box gets back what was in it before. */
  end(): void;
  /** Called when the person has emptied the box. */
  emptied(): void;
}

export interface BoxEditParts {
  editDraft?: EditDraft | null;
  conversationId: string | null;
  onEditDraftEnded?: () => void;
  words: string;
  setWords(words: string): void;
  /** The text that stays when the person leaves. */
  kept: StoreApi<string>;
  attachments: PickedUploadsState;
}

/** What was in the box before the edit. */
interface Former {
  words: string;
  items: readonly PickedItem[];
}

/**
 * An edit lasts until it is sent or given up, or until the person leaves the conversation. What they have written by
 * then stays in the box as an ordinary text.
 */
export function useBoxEdit({
  editDraft,
  conversationId,
  words,
  setWords,
  kept,
  attachments,
  onEditDraftEnded,
}: BoxEditParts): BoxEdit | null {
  const [startedBefore] = useState(editDraft?.startedAt);
  const draft = editDraft?.startedAt === startedBefore ? null : editDraftFor(editDraft, conversationId);
  const [former, setFormer] = useState<Former | null>(null);
  const offerWords = useLostWordsToast();

  function putBack({ words, items }: Former): void {
    setWords(words);
    kept.setState(words);
    removeAssets(attachments, draft?.assets ?? []);
    attachments.putBack(items);
  }

  function offer({ words, items }: Former): void {
    attachments.putBack(items);
    if (words.trim() !== '')
      offerWords({ title: '送出框裡原本的文字換掉了', words, copyLabel: '複製原本的文字' });
  }

  const latest = useLatest({
    start({ content, assets = [] }: EditDraft) {
      const items = attachments.takeOut();
      setFormer(former ?? { words, items });
      attachments.putBack(assets.map(pickedItemOf));
      setWords(content);
    },
    leave() {
      if (!draft || !former) return;
      onEditDraftEnded?.();
      if (words === draft.content) putBack(former);
      else offer(former);
    },
  });
  useLayoutEffect(() => {
    if (draft) latest.read().start(draft);
    // oxlint-disable-next-line react/exhaustive-deps -- the number tells one edit from the next.
  }, [draft?.startedAt, latest]);
  useEffect(() => () => latest.read().leave(), [conversationId, latest]);

  if (!draft || !former) return null;
  const endWith = (returnFormer: (former: Former) => void) => () => {
    setFormer(null);
    onEditDraftEnded?.();
    returnFormer(former);
  };
  return {
    replacesMessageId: draft.messageId,
    original: draft.content,
    end: endWith(putBack),
    emptied: endWith((before) => {
      removeAssets(attachments, draft.assets ?? []);
      offer(before);
    }),
  };
}
