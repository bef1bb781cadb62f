import { cutText } from '@velmora/core/text/cut-text';
import { useRef } from 'react';
import { useLostWordsToast } from './use-lost-words-toast';

const LONGEST_SHOWN = 60;

/**
 * Tells that two people typed in one short text at once, and offers the words that went. While they go on typing, each
 * toast takes the place of the one before.
 */
export function useOvertakenToast(): (name: string, lost: string, kept: string) => void {
  const offerLostWords = useLostWordsToast();
  const toasts = useRef(new Map<string, () => void>());

  return (name, lost, kept) => {
    const [gone, now] = [lost, kept].map((words) => cutText(words, LONGEST_SHOWN, '…'));
    toasts.current.get(name)?.();
    const takeAway = offerLostWords({
      title: `有人同時在改${name}`,
      reason: `${name}現在是「${now}」，「${gone}」沒有留下來。`,
      words: lost,
      copyLabel: '複製沒留下的文字',
    });
    toasts.current.set(name, takeAway);
  };
}
