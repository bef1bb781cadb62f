import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import type { PickedItem } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect } from 'react';
import { useSendBoxAttachments } from './attachments/use-send-box-attachments';
import { useWaitingWords } from './use-box-words';

export interface MessageTakeoverProps {
  /** The key under which the message is kept. Use it as the React key too. */
  from: string;
  onWords(words: string): void;
  onAttachments(items: readonly PickedItem[]): void;
}

/** Takes the message out of a send box that is not on the screen. Files that are still uploading follow later. */
export function MessageTakeover({ from, onWords, onAttachments }: MessageTakeoverProps) {
  const waiting = useWaitingWords(from);
  const { attachments } = useSendBoxAttachments(from);
  const latest = useLatest({ onWords, onAttachments });

  useLayoutEffect(
    () =>
      afterComposition(() => {
        const words = waiting.getState();
        waiting.setState('');
        if (words.trim() !== '') latest.read().onWords(words);
      }),
    [waiting, latest],
  );

  const { items, remove } = attachments;
  useLayoutEffect(() => {
    const uploaded = items.filter(({ status }) => status === 'done');
    if (uploaded.length === 0) return;
    for (const { key } of uploaded) remove(key);
    latest.read().onAttachments(uploaded);
  }, [items, remove, latest]);

  return null;
}
