/*
 * Edits the script of a node in a code editor that also accepts data dragged onto it, above a note
 * on the limits of the sandbox. The text goes straight from `value` to the editor and back through
 * `onChange`, so a script is saved even while it is incomplete.
 */
import { CodeBox } from '@velmora/app-shared/code/code-box';
import { dropCursorLook, mappingDropCursor } from '@velmora/core/web/code/drop-cursor';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { StatusText } from '@velmora/ui/form/status-text';
import { Icon } from '@velmora/ui/button/icon';
import { useState } from 'react';
import { useFieldDrag } from '../field-drag-context';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

/** The script of a node, which the site runs in a sandbox. */
export function CodeEditor({ field, value, onChange, disabled }: FieldProps) {
  const drag = useFieldDrag();
  // The extensions below are built only once, so a plain `disabled` in them would stay as it was
  // on the first render.
  const isDisabled = useLatest(disabled);
  // The state initializer keeps one array for the life of the field, so that a redraw does not
  // hand new extensions to the editor. The drop cursor asks for the drag at the time of the event,
  // and its text is empty while nothing is dragged.
  const [extensions] = useState(() => [
    dropCursorLook,
    mappingDropCursor(() => drag.getState().text !== '' && !isDisabled.read()),
  ]);
  return (
    <div className="flex flex-col gap-1.5">
      <CodeBox
        id={useFieldId(field)}
        ariaLabel={field.label}
        language={field.language}
        rows={8}
        placeholder="return items;"
        extensions={extensions}
        value={cellText(value)}
        onChange={onChange}
        disabled={disabled}
      />
      <StatusText size="xs">
        <Icon name="alert" className="-mt-0.5 mr-1.5" />
        這裡是沙箱環境：沒有 <code className="font-mono">require</code>
        、沒有網路、沒有檔案系統，也沒有計時器。程式碼最後必須 return 結果。
      </StatusText>
    </div>
  );
}
