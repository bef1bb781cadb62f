/*
 * Hides ended rows behind a button that shows their count. The children are mounted only while
 * unfolded, so any state inside them is lost on folding.
 */
import { type ReactNode, useState } from 'react';

import { endedFoldWords } from '@velmora/core/ai-agent/task/task-panel-words';

import { FoldChevron } from '../side-panel/fold-chevron';

/** The last line of a list, which unfolds the rows that have ended. */
export function TaskEndedFold({ count, children }: { count: number; children: ReactNode }) {
  // Kept in memory only: each mount starts folded.
  const [open, setOpen] = useState(false);

  return (
    <div data-test="task-ended" className="flex flex-col gap-2">
      <button
        type="button"
        data-test="task-ended-fold"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="flex h-6 cursor-pointer items-center gap-1 self-start rounded-sm text-xs text-muted transition-colors hover:text-ink"
      >
        <FoldChevron folded={!open} />
        {endedFoldWords(count)}
      </button>
      {open && children}
    </div>
  );
}
