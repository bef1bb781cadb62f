import { useTypingPause } from '@velmora/hooks/shared/use-typing-pause';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, useState } from 'react';

export interface SearchBoxProps {
  placeholder: string;
  /** The words of the query on screen. */
  words: string;
  onSearch(words: string): void;
}

export function SearchBox({ placeholder, words, onSearch }: SearchBoxProps) {
  const id = useId();
  const [typed, setTyped] = useState(words);
  const [known, setKnown] = useState(words);
  const [sent, setSent] = useState<string | null>(null);
  // Sends what the box holds when the pause ends: 清除篩選 may have emptied it since the last key.
  const pause = useTypingPause<void>(() => {
    // The query follows a moment later. By then the person may have typed on, so it must not fill the box.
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
