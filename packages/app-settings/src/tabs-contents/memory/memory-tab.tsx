/*
 * Reads the memory once and builds the tab from that value: the switch, the usage, the add box,
 * the facts and the button that clears them. Each change goes through its own hook, and the blocks
 * take what they show from the read, so a change becomes visible when the stored memory is
 * updated. Errors stay in the block that caused them.
 */
import { readOf, loadedRead } from '@velmora/core/async/read';
import { failedWords } from '@velmora/core/http/failure-lines';
import {
  CLEAR_MEMORY_QUESTION,
  CLEAR_MEMORY_WORDS,
  MEMORY_EDITORS_NOTE,
  MEMORY_LOAD_FAILED,
  MEMORY_SAVE_FAILED,
  MEMORY_SWITCH_LABEL,
  MEMORY_SWITCH_NOTE,
  memoryBarOf,
  NO_MEMORY_WORDS,
} from '@velmora/core/settings/memory/memory-words';
import { useErrorUntilRead } from '@velmora/hooks/http/reread-if-unsure';
import {
  MEMORY_KEY,
  useClearMemory,
  useMemory,
  useMemorySwitch,
} from '@velmora/hooks/settings/memory/use-memory';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { UsageMeter } from '@velmora/ui/status/meter';
import { NotRead } from '@velmora/ui/status/not-read';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useState } from 'react';
import { FailureLine } from '../failure-line';
import { MemoryAddBox } from './memory-add-box';
import { MemoryFactRow } from './memory-fact-row';

export function MemoryTab() {
  const read = readOf(useMemory(), () => MEMORY_LOAD_FAILED);
  // Until the memory is loaded, none of the controls exist, so nothing can be changed on the basis
  // of unknown values.
  if (read.state !== 'loaded')
    return <NotRead read={read} reading={<Skeleton rows={3} className="max-w-160" />} />;
  const memory = read.value;

  return (
    <div className="max-w-160 space-y-6">
      <MemorySwitchBlock enabled={memory.enabled} />
      <UsageMeter {...memoryBarOf(memory)} data-test="memory-usage" />
      <MemoryAddBox characterLimit={memory.character_limit} />
      <ReadLine read={loadedRead(memory.facts)} none={NO_MEMORY_WORDS} centered className="py-6" />
      {memory.facts.length > 0 && (
        <>
          <ul className="divide-y divide-line border-y border-line">
            {memory.facts.map((fact) => (
              <MemoryFactRow key={fact.id} fact={fact} />
            ))}
          </ul>
          <MemoryClearButton />
        </>
      )}
    </div>
  );
}

/**
 * While a change is pending, the switch shows the value that was sent, not the stored one. With
 * enabled true and false sent, it shows off at once and returns to on if the request fails.
 */
function MemorySwitchBlock({ enabled }: { enabled: boolean }) {
  const turn = useMemorySwitch();
  // The error is tied to the read under MEMORY_KEY: after a lost response the change may have been
  // saved, and the next read settles that.
  const error = useErrorUntilRead(turn, MEMORY_KEY);

  return (
    <div className="space-y-2">
      <ToggleWithNote
        title={MEMORY_SWITCH_LABEL}
        note={MEMORY_SWITCH_NOTE}
        pressed={turn.isPending ? turn.variables : enabled}
        disabled={turn.isPending}
        onPressedChange={(on) => turn.mutate(on)}
      />
      <StatusText size="xs">{MEMORY_EDITORS_NOTE}</StatusText>
      <FailureLine words={error && failedWords(error, MEMORY_SAVE_FAILED)} />
    </div>
  );
}

/**
 * Rendered only while there are facts, so a successful clearing removes the button together with
 * its dialog.
 */
function MemoryClearButton() {
  const [isAsking, setIsAsking] = useState(false);
  const clear = useClearMemory();

  function ask() {
    // The dialog shows clear.error, so without the reset it would open with the failure of an
    // earlier attempt.
    clear.reset();
    setIsAsking(true);
  }

  return (
    <div className="flex justify-end">
      <Button variant="danger-outline" onClick={ask}>
        {CLEAR_MEMORY_WORDS}
      </Button>
      <ConfirmDialog
        open={isAsking}
        danger
        title={CLEAR_MEMORY_WORDS}
        message={CLEAR_MEMORY_QUESTION}
        confirmLabel={CLEAR_MEMORY_WORDS}
        busy={clear.isPending}
        error={clear.error && failedWords(clear.error, MEMORY_SAVE_FAILED)}
        onConfirm={() => clear.mutate(undefined, { onSuccess: () => setIsAsking(false) })}
        onCancel={() => setIsAsking(false)}
      />
    </div>
  );
}
