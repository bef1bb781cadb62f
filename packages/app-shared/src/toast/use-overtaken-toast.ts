import { cutText } from '@velmora/core/text/cut-text';
import { useRef } from 'react';
import { useLostWordsToast } from './use-lost-words-toast';

const LONGEST_SHOWN = 60;

/**
 * Tells that two people typed in one short text at once, and offers the words that went. While they go on typing, each
 * toast takes the place of the one before for the same `input`.
 */
export function useOvertakenToast(): (input: string, name: string, lost: string, kept: string) => void {
  const offerLostWords = useLostWordsToast();
  const toasts = useRef(new Map<string, () => void>());

  return (input, name, lost, kept) => {
    const quote = (words: string) => `「${cutText(words, LONGEST_SHOWN, '…')}」`;
    toasts.current.get(input)?.();
    const takeAway = offerLostWords({
      title: `有人同時在改${name}`,
      reason: `${name}現在是${kept.trim() ? quote(kept) : '空的'}，${quote(lost)}沒有留下來。`,
      words: lost,
      copyLabel: '複製沒留下的文字',
    });
    toasts.current.set(input, takeAway);
  };
}
