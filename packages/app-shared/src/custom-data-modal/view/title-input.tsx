import { cn } from '@velmora/core/look/cn';
import { isComposingChange } from '@velmora/core/web/keyboard/is-composing-change';
import { useState, type KeyboardEvent, type Ref } from 'react';

export interface TitleInputProps {
  title: string;
  /** The table's own name for its 標題 field. */
  name: string;
  /** True if the title is required and empty, and must be marked. */
  flagged?: boolean;
  onTitleChange?: (title: string) => void;
  inputRef?: Ref<HTMLInputElement>;
  onEnter?: (event: KeyboardEvent<HTMLInputElement>) => void;
  onArrowDown?: (event: KeyboardEvent<HTMLInputElement>) => void;
  className?: string;
}

/** The input for a row's title. Composed text is reported once the composition has ended. */
export function TitleInput({
  title,
  name,
  flagged = false,
  onTitleChange,
  inputRef,
  onEnter,
  onArrowDown,
  className,
}: TitleInputProps) {
  const [composed, setComposed] = useState<string | null>(null);
  function reportTitle(words: string): void {
    setComposed(null);
    onTitleChange?.(words);
  }

  return (
    <input
      ref={inputRef}
      value={composed ?? title}
      placeholder={name}
      aria-label={name}
      data-required-flagged={flagged ? 'title' : undefined}
      className={cn('bg-transparent outline-none', className)}
      onChange={(event) => (isComposingChange(event) ? setComposed : reportTitle)(event.currentTarget.value)}
      onCompositionEnd={(event) => reportTitle(event.currentTarget.value)}
      onKeyDown={(event) => {
        if (event.key === 'Enter') onEnter?.(event);
        if (event.key === 'ArrowDown') onArrowDown?.(event);
      }}
    />
  );
}
