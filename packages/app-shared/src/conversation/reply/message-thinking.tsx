/*
 * Shows a piece of thinking as one fold line, with the whole text below it once unfolded. The line
 * prefers a title taken from the text and otherwise falls back to fixed words.
 */
import {
  THINKING_HIDE_WORDS,
  THINKING_LIVE_WORDS,
  THINKING_SHOW_WORDS,
  thinkingTitleOf,
} from '@velmora/core/ai-agent/reply/thinking';
import { useState } from 'react';
import { FOLD_RULE_CLASS, FoldButton } from './fold-button';

export interface MessageThinkingProps {
  text: string;
  live: boolean;
  /** If true, its last line stays as its title after it has ended. */
  titled?: boolean;
}

/** One piece of the AI's thinking. It can be unfolded. */
export function MessageThinking({ text, live, titled = false }: MessageThinkingProps) {
  const [open, setOpen] = useState(false);
  // A live piece is drawn even before its first word arrives. Only an ended piece without text
  // disappears.
  if (!live && text === '') return null;

  const title = live || titled ? thinkingTitleOf(text) : '';
  const liveWords = title ? `${THINKING_LIVE_WORDS}: ${title}` : THINKING_LIVE_WORDS;
  // A title stays the same whether the piece is open or folded. Without one, the words switch
  // between showing and hiding.
  const endedWords = title || (open ? THINKING_HIDE_WORDS : THINKING_SHOW_WORDS);
  return (
    <div>
      <FoldButton open={open} onToggle={setOpen}>
        <span className="truncate">{live ? liveWords : endedWords}</span>
        {live && (
          <span className="size-1.5 shrink-0 animate-pulse rounded-full bg-primary [animation-duration:1.2s]" />
        )}
      </FoldButton>
      {open && text !== '' && (
        <p className={`${FOLD_RULE_CLASS} text-sm/6 wrap-anywhere whitespace-pre-wrap text-muted`}>{text}</p>
      )}
    </div>
  );
}
