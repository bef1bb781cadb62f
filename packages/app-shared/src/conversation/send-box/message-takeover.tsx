import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import type { PickedItem } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect } from 'react';
import { useSendBoxAttachments } from './attachments/use-send-box-attachments';
import { useWaitingWords } from './use-box-words';
import { useUnsentMessages } from './use-unsent-messages';

export interface MessageTakeoverProps {
  /** The key under which the message is kept. Use it as the React key too. */
  from: string;
  /** The place of the send box on the screen. */
  to: string;
  onWords(words: string): void;
  onAttachments(items: readonly PickedItem[]): void;
}

/** Takes the message out of a send box that is not on the screen. */
export function MessageTakeover({ from, to, onWords, onAttachments }: MessageTakeoverProps) {
  const waiting = useWaitingWords(from);
  const { attachments } = useSendBoxAttachments(from);
  const latest = useLatest({ onWords, onAttachments });
  const unsent = useUnsentMessages();
  useLayoutEffect(() => unsent.getState().move(from, to), [unsent, from, to]);

  useLayoutEffect(
    () =>
      afterComposition(() => {
        const words = waiting.getState();
        waiting.setState('');
        if (words.trim() !== '') latest.read().onWords(words);
      }),
    [waiting, latest],
  );

  const { items, takeOut } = attachments;
  useLayoutEffect(() => {
    if (items.length > 0) latest.read().onAttachments(takeOut());
  }, [items, takeOut, latest]);

  return null;
}
