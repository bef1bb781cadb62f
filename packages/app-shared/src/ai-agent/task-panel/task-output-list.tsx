/*
 * Draws a task's outputs as rows and opens a pressed row as a text dialog, an asset dialog or a
 * route, as `taskOutputOpening` decides. The list keeps the ids of opened outputs, not the outputs
 * themselves, and looks them up in `outputs` on every render, so a dialog shows the current row
 * and goes away with it. The rows keep no state and report a press through callbacks.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';

import {
  assetOutputOf,
  readingOutputOf,
  taskOutputKindWord,
  taskOutputOpening,
} from '@velmora/core/ai-agent/task/task-outputs';
import type { TaskOutput } from '@velmora/core/ai-agent/task/task-rows';
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';

import { AssetOutputDialog } from './asset-output-dialog';
import { TaskOutputDialog } from './task-output-dialog';

export function TaskOutputList({ outputs }: { outputs: readonly TaskOutput[] }) {
  const navigate = useNavigate();
  const [readingId, setReadingId] = useState<string | null>(null);
  const [shownId, setShownId] = useState<string | null>(null);

  const reading = readingOutputOf(outputs, readingId);
  const shown = assetOutputOf(outputs, shownId);
  // If the id were kept, the dialog would open again when the row comes back.
  if (readingId !== null && !reading) setReadingId(null);
  // Setting state while rendering makes React run this component again at once. It can't loop,
  // since the id is null on the next pass and the condition is false.
  if (shownId !== null && !shown) setShownId(null);

  return (
    <>
      <ul className="-mx-1.5 -my-1">
        {outputs.map((output) => (
          <li key={output.id} data-test="task-output">
            <TaskOutputEntry
              output={output}
              onRead={() => setReadingId(output.id)}
              onShow={() => setShownId(output.id)}
              onOpen={(link) => void navigate(link)}
            />
          </li>
        ))}
      </ul>
      {reading && <TaskOutputDialog output={reading} onClose={() => setReadingId(null)} />}
      {shown?.thing_id && (
        <AssetOutputDialog assetId={shown.thing_id} title={shown.title} onClose={() => setShownId(null)} />
      )}
    </>
  );
}

interface TaskOutputEntryProps {
  output: TaskOutput;
  onRead(): void;
  onShow(): void;
  onOpen(link: string): void;
}

const LINE_CLASS = 'flex w-full items-start gap-2 rounded-md p-1.5 text-left';

function TaskOutputEntry({ output, onRead, onShow, onOpen }: TaskOutputEntryProps) {
  const opening = taskOutputOpening(output);
  const line = <TaskOutputLine output={output} />;
  // A row that opens nothing is a plain `div`, so the keyboard doesn't stop on it and it isn't
  // announced as a button.
  if (opening === 'none') return <div className={LINE_CLASS}>{line}</div>;

  // 'none' has returned above, so this map needs a handler for each value that is left. A new kind
  // of opening needs its own entry here.
  const press = { read: onRead, asset: onShow, open: () => onOpen(output.link ?? '') }[opening];
  return (
    <button
      type="button"
      onClick={press}
      className={cn(
        LINE_CLASS,
        'cursor-pointer -outline-offset-2 transition-colors hover:bg-surface-hover',
        opening !== 'read' && 'text-primary-ink',
      )}
    >
      {line}
    </button>
  );
}

function TaskOutputLine({ output }: { output: TaskOutput }) {
  const kindWord = taskOutputKindWord(output);

  return (
    <>
      <span className="min-w-0 grow wrap-anywhere">{toVisibleText(output.title)}</span>
      {kindWord && (
        <span data-test="task-output-kind" className="shrink-0 text-xs/5 text-muted">
          {kindWord}
        </span>
      )}
    </>
  );
}
