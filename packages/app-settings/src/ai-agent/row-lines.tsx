/*
 * Renders a row's name, with a badge beside it if it is read-only, and a second line for the note,
 * which null, undefined and an empty string all leave out.
 */
import { cn } from '@velmora/core/look/cn';
import { ReadonlyBadge } from '@velmora/ui/status/pill';

export interface RowLinesProps {
  name: string;
  note?: string | null;
  readonly: boolean;
  /**
   * Mutes the name only; the note is muted either way.
   */
  dimmed?: boolean;
  testPrefix: string;
}

/** The content of one row in a settings list. */
export function RowLines({ name, note, readonly, dimmed = false, testPrefix }: RowLinesProps) {
  return (
    <>
      <span className="flex items-center justify-between gap-2">
        <span className={cn('truncate', dimmed && 'text-muted')}>{name}</span>
        {readonly && <ReadonlyBadge data-test={`${testPrefix}-readonly-badge`} />}
      </span>
      {note && <span className="block truncate text-xs text-muted">{note}</span>}
    </>
  );
}
