/*
 * Takes the text of a new memory fact and sends it through useAddMemoryFact. The input stays
 * editable during the request, so the text that was sent and the text now in the box can differ,
 * and both the removal after a success and the unsaved-work check compare the two.
 */
import { errorMessage } from '@velmora/core/http/failure-lines';
import {
  ADD_MEMORY_LABEL,
  ADD_MEMORY_WORDS,
  MEMORY_SAVE_FAILED,
  mostCharactersWords,
} from '@velmora/core/settings/memory/memory-words';
import { writeIn } from '@velmora/core/web/first-box';
import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import { isBeingSent, useAddMemoryFact } from '@velmora/hooks/settings/memory/use-memory';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { useId, useRef, useState } from 'react';
import { FailureLine } from '../failure-line';

/**
 * A limit of 0, or one that is missing, hides the line about the length; it does not block adding.
 */
export function MemoryAddBox({ characterLimit }: { characterLimit: number }) {
  const id = useId();
  const box = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState('');
  const add = useAddMemoryFact();
  // Text that is already on its way does not count as unsaved, but one more typed character makes
  // it differ from add.variables and count again.
  useUnsavedForm({ hasUnsaved: text.trim() !== '' && !(isBeingSent(add) && text === add.variables) });

  return (
    <form
      className="space-y-2"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a new page.
        event.preventDefault();
        // Only the saved text is removed from the input, because the person may have started to type the next fact.
        const removeSavedText = () => setText((now) => (now.startsWith(text) ? now.slice(text.length) : now));
        if (box.current) writeIn(box.current);
        add.mutate(text, { onSuccess: () => afterComposition(removeSavedText) });
      }}
    >
      <Label label={ADD_MEMORY_LABEL} htmlFor={id}>
        {/* There is no length limit, because that would silently cut off a long text. The site refuses it with a
            reason. */}
        <Textarea
          ref={box}
          id={id}
          rows={2}
          value={text}
          onChange={(typed) => {
            setText(typed);
            // A new text makes the old refusal outdated, so typing clears it.
            if (add.isError) add.reset();
          }}
        />
      </Label>
      <div className="flex items-start justify-between gap-2">
        <StatusText size="xs">{characterLimit > 0 && mostCharactersWords(characterLimit)}</StatusText>
        <Button type="submit" disabled={text.trim() === '' || add.isPending}>
          {ADD_MEMORY_WORDS}
        </Button>
      </div>
      <FailureLine words={add.isError && errorMessage(add.error, MEMORY_SAVE_FAILED)} />
    </form>
  );
}
