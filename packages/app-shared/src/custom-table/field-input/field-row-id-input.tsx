/*
 * Shows a row's id, or words that it is still pending if there is no filled text yet. Outside a
 * grid, a button beside it copies the id.
 */
import { ROW_ID_WORDS } from '@velmora/core/custom-table/field-input/row-id-words';
import { isFilledText } from '@velmora/core/text/is-filled-text';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Button } from '@velmora/ui/button/button';
import type { FieldKindProps } from './field-input-props';
import { ShownValue } from './shown-value';

export function FieldRowIdInput({ value, inGrid }: FieldKindProps) {
  if (!isFilledText(value)) {
    return (
      <ShownValue inGrid={inGrid} className="text-muted">
        {ROW_ID_WORDS.pending}
      </ShownValue>
    );
  }
  // A cell has one cut line and no button. The full form below wraps the id instead, so all of it
  // can be read.
  if (inGrid) {
    return (
      <ShownValue inGrid className="truncate">
        {value}
      </ShownValue>
    );
  }
  return (
    <div className="flex items-start gap-2">
      <ShownValue className="min-w-0 grow wrap-anywhere">{value}</ShownValue>
      <CopyButton id={value} />
    </div>
  );
}

function CopyButton({ id }: { id: string }) {
  // `justCopied` is called during render, so the button's words follow the state of the last copy.
  const { copy, justCopied } = useCopy();
  return (
    <Button variant="outline" onClick={() => copy(id)}>
      {justCopied() ? ROW_ID_WORDS.copied : ROW_ID_WORDS.copy}
    </Button>
  );
}
