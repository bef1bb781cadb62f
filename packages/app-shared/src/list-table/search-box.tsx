import { useTypingPause } from '@velmora/hooks/shared/use-typing-pause';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, useState } from 'react';

export interface SearchBoxProps {
  placeholder: string;
  /** The search text of the current query. */
  words: string;
  onSearch(words: string): void;
}

export function SearchBox({ placeholder, words, onSearch }: SearchBoxProps) {
  const id = useId();
  const [typed, setTyped] = useState(words);
  const [known, setKnown] = useState(words);
  const [sent, setSent] = useState<string | null>(null);
  // Uses the text at the end of the pause, because 清除篩選 may have deleted it since the last keystroke.
  const pause = useTypingPause<void>(() => {
    // The query is updated a moment later. The person may have typed more by then, so it must not overwrite the input.
    setSent(typed);
    onSearch(typed);
  });

  if (words !== known) {
    setKnown(words);
    setSent(null);
    if (words !== sent && words.trim() !== typed.trim()) setTyped(words);
  }

  return (
    <Label label="搜尋" htmlFor={id}>
      <TextInput
        id={id}
        type="search"
        aria-label={placeholder || undefined}
        placeholder={placeholder}
        value={typed}
        onChange={(value) => {
          setTyped(String(value));
          pause.typed();
        }}
      />
    </Label>
  );
}
