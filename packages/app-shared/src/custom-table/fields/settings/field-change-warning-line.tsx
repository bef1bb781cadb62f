import { cn } from '@velmora/core/cn';
import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import { Icon } from '@velmora/ui/button/icon';

const LEVEL_CLASS = {
  risky: 'bg-warning-wash text-warning-ink',
  wipe: 'bg-danger-wash text-danger-ink',
};

/** What the changes of a card will cost the values that its field holds, a line for each. */
export function FieldChangeWarningLine({ warning }: { warning: FieldChangeWarning }) {
  return (
    <div
      role="status"
      data-test="field-change-warning"
      data-level={warning.level}
      className={cn('flex gap-2 rounded-md px-3 py-2 text-sm', LEVEL_CLASS[warning.level])}
    >
      <Icon name="alert" className="h-5 shrink-0" />
      <p className="min-w-0 whitespace-pre-line">{warning.message}</p>
    </div>
  );
}
