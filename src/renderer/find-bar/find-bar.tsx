/*
 * Shows a text box, a match count and buttons, and passes each search to the desktop bridge.
 * Searches and results travel separately: a call to `bar.search` starts one, and the count changes
 * when `onResult` reports back. New text goes through `searchAnew`, which clears the count first,
 * while moving between matches calls `search` directly and keeps it.
 */
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { isComposing } from '@velmora/core/web/keyboard/word-composition';
import { Icon } from '@velmora/ui/button/icon';
import { useCallback, useEffect, useRef, useState, type KeyboardEvent } from 'react';
import type { FindBarResult, FindDirection, VelmoraDesktop } from '../../shared/velmora-desktop';

/** The same look as the Title Bar's buttons for going back and forward. */
export const BUTTON_CLASS =
  'inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md text-base text-muted transition-colors -outline-offset-2 hover:bg-surface-hover hover:text-ink';

/** Searches text in the page of the window over which it lies. The main process does the search. */
export function FindBar({ bar }: { bar: VelmoraDesktop['findBar'] }) {
  const box = useRef<HTMLInputElement>(null);
  const [words, setWords] = useState('');
  // The text last given to `searchAnew`. The end of a composition compares against it, and as a
  // ref it causes no new render.
  const searched = useRef('');
  const [result, setResult] = useState<FindBarResult | null>(null);

  // Must stay the same between renders: the effect below depends on it through `searchAnew`, and
  // running again at each key would select the text, so the next character would replace it.
  const search = useCallback(
    (text: string, direction: FindDirection) => void bar.search(text, direction),
    [bar],
  );
  const searchAnew = useCallback(
    (text: string) => {
      searched.current = text;
      // The old count belongs to the previous text, so the count stays empty until the next
      // result.
      setResult(null);
      search(text, 'next');
    },
    [search],
  );

  useEffect(() => {
    const pickWords = () => {
      box.current?.focus();
      box.current?.select();
    };
    // Needed besides `onOpened`, which only reports openings after this effect has subscribed.
    pickWords();
    const stopResults = bar.onResult(setResult);
    const stopOpenings = bar.onOpened(() => {
      pickWords();
      // Read from the box, because `words` would be the value from the render in which the effect
      // ran.
      const kept = box.current?.value;
      if (kept) searchAnew(kept);
    });
    return () => {
      stopResults();
      stopOpenings();
    };
  }, [bar, searchAnew]);

  const close = () => void bar.close();

  const handleKey = (event: KeyboardEvent) => {
    // Enter and Escape may belong to the input method, for example to confirm a character, and
    // must then neither search nor close.
    if (isImeKey(event.nativeEvent)) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      close();
    }
    if (event.key === 'Enter') {
      event.preventDefault();
      search(words, event.shiftKey ? 'previous' : 'next');
    }
  };

  return (
    <div
      data-test="find-bar"
      className="flex h-full items-center gap-0.5 border-b border-l border-line bg-surface px-1.5"
    >
      <input
        ref={box}
        type="text"
        data-test="find-bar-input"
        aria-label="尋找"
        placeholder="尋找"
        value={words}
        onChange={({ target }) => {
          // Also set during a composition, because the box is controlled and would otherwise lose
          // the unfinished text.
          setWords(target.value);
          // While a character is being composed, the page would jump to matches of the unfinished text.
          if (!isComposing()) searchAnew(target.value);
        }}
        onCompositionEnd={({ currentTarget: { value } }) => {
          // The final text may already have been searched by the change event, and a composition
          // may end with the text unchanged. In both cases a second search would only clear the
          // count.
          if (value !== searched.current) searchAnew(value);
        }}
        onKeyDown={handleKey}
        className="h-7 min-w-0 flex-1 rounded-md border border-edge bg-surface-3 px-2 text-sm focus:border-primary focus:outline-1 focus:outline-offset-0"
      />
      <span
        data-test="find-bar-count"
        className="min-w-12 shrink-0 text-center text-xs whitespace-nowrap text-muted"
      >
        {words && result && `${result.active}/${result.matches}`}
      </span>
      <FindBarButton
        name="上一個"
        icon="arrowUp"
        testId="find-bar-previous"
        onPress={() => search(words, 'previous')}
      />
      <FindBarButton
        name="下一個"
        icon="arrowDown"
        testId="find-bar-next"
        onPress={() => search(words, 'next')}
      />
      <FindBarButton name="關閉" icon="x" testId="find-bar-close" onPress={close} />
    </div>
  );
}

interface FindBarButtonProps {
  name: string;
  icon: string;
  testId: string;
  onPress(): void;
}

function FindBarButton({ name, icon, testId, onPress }: FindBarButtonProps) {
  return (
    <button type="button" data-test={testId} aria-label={name} onClick={onPress} className={BUTTON_CLASS}>
      <Icon name={icon} />
    </button>
  );
}
