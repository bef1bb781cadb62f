import type { EditDraft } from '@velmora/core/conversation/send-box/edit-draft';
import type { PickedItem, PickedUploadsState } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useLayoutEffect } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useLostWordsToast } from '../../toast/use-lost-words-toast';
import { pickedItemOf, removeAssets } from './attachments/send-box-uploads';
import { createUseKeptForPlace } from './use-kept-for-place';
import type { WordsAtCaret } from './use-words-at-caret';

/** The edit of an earlier message. The next send replaces that message, and the line above the text says so. */
export interface BoxEdit {
  replacesMessageId: string;
  /** The text of the message as it was. */
  original: string;
  /** Called when the edit was sent. The box gets back what was in it before. */
  end(): void;
  /** Like `end`, but offers the changed text for copying. */
  cancel(): void;
  /** Called when the person has emptied the box. */
  emptied(): void;
}

export interface BoxEditParts {
  editDraft?: EditDraft | null;
  onEditDraftEnded?: () => void;
  keptPlace: string | null;
  words: string;
  setWords(words: string): void;
  write: WordsAtCaret['write'];
  /** The text that stays when the person leaves. */
  kept: StoreApi<string>;
  attachments: PickedUploadsState;
}

/** The edit that has filled the box, and what was in the box before. */
interface Begun {
  startedAt: number;
  words: string;
  items: readonly PickedItem[];
}

const useKeptEdit = createUseKeptForPlace<StoreApi<Begun | null>>(() => false);

/**
 * An edit lasts until it is sent or given up. If the person leaves the conversation, a changed text is still an edit
 * when they return.
 */
export function useBoxEdit({
  editDraft: draft,
  keptPlace,
  words,
  setWords,
  write,
  kept,
  attachments,
  onEditDraftEnded,
}: BoxEditParts): BoxEdit | null {
  const keptEdit = useKeptEdit(keptPlace, () => createStore(() => null));
  const begun = useStore(keptEdit);
  const offerWords = useLostWordsToast();

  function offer(title: string, lost: string, copyLabel: string): void {
    if (lost.trim() !== '') offerWords({ title, words: lost, copyLabel });
  }
  const offerFormer = (former: string) => offer('送出框裡原本的文字換掉了', former, '複製原本的文字');

  function end(): void {
    if (!draft || !begun) return;
    keptEdit.setState(null);
    onEditDraftEnded?.();
    removeAssets(attachments, draft.assets ?? []);
    attachments.putBack(begun.items);
  }
  function endWithFormer(): void {
    if (!begun) return;
    end();
    setWords(begun.words);
    // The box may be unmounted before it is drawn again.
    kept.setState(begun.words);
  }

  const latest = useLatest({
    start({ content, assets = [], startedAt }: EditDraft) {
      if (begun?.startedAt === startedAt) return;
      const items = attachments.takeOut();
      keptEdit.setState({ ...(begun ?? { words, items }), startedAt });
      attachments.putBack(assets.map(pickedItemOf));
      // 編輯 was pressed again, and the person can get back what they had changed. An empty text would end the edit.
      if (begun && content !== '') queueMicrotask(() => write({ text: content, caret: content.length }));
      else setWords(content);
    },
    leave() {
      if (!draft || !begun) return;
      if (words === draft.content) return endWithFormer();
      keptEdit.setState({ ...begun, words: '' });
      offerFormer(begun.words);
    },
  });
  useLayoutEffect(() => {
    if (draft) latest.read().start(draft);
    // oxlint-disable-next-line react/exhaustive-deps -- the number tells one edit from the next.
  }, [draft?.startedAt, latest]);
  useEffect(() => () => latest.read().leave(), [latest]);

  if (!draft || !begun) return null;
  return {
    replacesMessageId: draft.messageId,
    original: draft.content,
    end: endWithFormer,
    cancel() {
      if (words !== draft.content) offer('修改的提問沒有送出', words, '複製修改的文字');
      endWithFormer();
    },
    emptied() {
      end();
      offerFormer(begun.words);
    },
  };
}
