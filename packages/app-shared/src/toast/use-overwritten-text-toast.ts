import { cutText } from '@velmora/core/text/cut-text';
import { useRef } from 'react';
import { useLostWordsToast } from './use-lost-words-toast';

const LONGEST_SHOWN = 60;

/**
 * Returns a function that says that two people typed in the same short text at the same time, and offers the lost text.
 * A newer toast for the same `input` replaces the previous one.
 */
export function useOverwrittenTextToast(): (input: string, name: string, lost: string, kept: string) => void {
  const offerLostWords = useLostWordsToast();
  const toasts = useRef(new Map<string, () => void>());

  return (input, name, lost, kept) => {
    const quote = (words: string) => `「${cutText(words, LONGEST_SHOWN, '…')}」`;
    toasts.current.get(input)?.();
    const removeToast = offerLostWords({
      title: `有人同時在改${name}`,
      reason: `${name}現在是${kept.trim() ? quote(kept) : '空的'}，${quote(lost)}沒有留下來。`,
      words: lost,
      copyLabel: '複製沒留下的文字',
    });
    toasts.current.set(input, removeToast);
  };
}
