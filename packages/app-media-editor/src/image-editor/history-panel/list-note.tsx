/*
 * Gives lists without rows one centred line, which says either that the rows are being read or
 * that there are none.
 */
import { noneWords } from '@velmora/core/async/read';
import { ReadLine, type ReadLineProps } from '@velmora/ui/status/read-line';

/**
 * Shared by the tab and the list, so both use the same words.
 */
export const NO_DESIGNS = noneWords('尚無設計');

/** Shown in the middle of an empty list. */
export function ListNote(props: Pick<ReadLineProps, 'read' | 'none'>) {
  return (
    <div className="flex h-full min-h-20 items-center justify-center">
      <ReadLine {...props} reading="載入中..." centered />
    </div>
  );
}
