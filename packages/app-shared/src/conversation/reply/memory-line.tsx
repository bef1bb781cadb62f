/*
 * Draws a box with one row per memory change and a link button for managing the memory, and keeps
 * no state of its own.
 */
import {
  MANAGE_MEMORY_WORDS,
  MEMORY_CHANGE_WORDS,
  MEMORY_LINE_TITLE,
  type MemoryChange,
} from '@velmora/core/ai-agent/reply/memory-changes';
import { Button } from '@velmora/ui/button/button';

/** Says under a reply what it changed in the person's memory. */
export function MemoryLine({
  changes,
  onManage,
}: {
  /**
   * The pair of `kind` and `number` must be unique, as it is the key of the row. An empty list
   * still draws the title and the button.
   */
  changes: readonly MemoryChange[];
  onManage: () => void;
}) {
  return (
    <div className="my-1.5 w-fit max-w-full rounded-lg border border-line px-3 pt-2 pb-1 text-xs/5">
      <p className="font-semibold">{MEMORY_LINE_TITLE}</p>
      <ul>
        {changes.map(({ kind, number, text }) => (
          <li key={`${kind} ${number}`} className="flex gap-2">
            <span className="shrink-0 text-muted">{MEMORY_CHANGE_WORDS[kind]}</span>
            <span className="wrap-anywhere">{text}</span>
          </li>
        ))}
      </ul>
      <Button variant="link" data-test="memory-line-manage" className="text-xs" onClick={() => onManage()}>
        {MANAGE_MEMORY_WORDS}
      </Button>
    </div>
  );
}
