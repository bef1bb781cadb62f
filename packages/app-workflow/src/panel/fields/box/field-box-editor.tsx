import { type ChangeSet, EditorState, type Extension } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { useEditorBox } from '@velmora/app-shared/code/use-editor-box';
import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS } from '@velmora/core/form/box-look';
import { mappingDropCursor } from '@velmora/core/web/code/drop-cursor';
import { FIELD_BOX_EXTENSIONS } from '@velmora/core/web/code/field-box-look';
import { boxHeightVars } from '@velmora/core/workflow/node-form/expression/field-box-height';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { BoxNameContext } from '@velmora/hooks/workflow/node-form/box-name-context';
import { useContext, useState, type CSSProperties } from 'react';
import { useFieldDrag } from '../../field-drag-context';
import { useFieldId } from '../field-id';
import { BOX_HEIGHT_CLASS, type FieldBoxProps } from './field-box-props';

const BRACES_CLASS = {
  live: '[--cm-expression-wash:var(--color-primary-wash)] [--cm-expression:var(--color-primary-ink)]',
  still: '[--cm-expression-wash:var(--color-warning-wash)] [--cm-expression:var(--color-warning-ink)]',
};

/** The text input of a field with its code editor, which is loaded late. */
export function FieldBoxEditor(props: FieldBoxProps) {
  const { field, value, onChange, isExpression = false, placeholder, disabled = false, autofocus } = props;
  const [host, setHost] = useState<HTMLElement | null>(null);
  const latest = useLatest(props);
  const drag = useFieldDrag();
  const boxName = useContext(BoxNameContext);
  const [extensions] = useState((): Extension[] => [
    ...FIELD_BOX_EXTENSIONS,
    mappingDropCursor(() => drag.getState().text !== '' && !latest.read().disabled),
    EditorView.contentAttributes.of(() => ({ 'aria-label': latest.read().field.label })),
    isExpression ? TAKES_STORED_EXPRESSIONS : [],
  ]);
  useEditorBox(host, {
    value,
    onChange,
    extensions,
    disabled,
    placeholder,
    carryHistoryAs: boxName ?? undefined,
    autofocus,
  });

  return (
    <div
      ref={setHost}
      id={useFieldId(field)}
      aria-disabled={disabled || undefined}
      className={cn(
        BOX_CLASS_PLAIN,
        'flex flex-col',
        BOX_HEIGHT_CLASS,
        isExpression ? BRACES_CLASS.live : BRACES_CLASS.still,
        disabled ? 'cursor-not-allowed opacity-60' : BOX_FOCUS_INSIDE_CLASS,
      )}
      style={boxHeightVars(field.rows) as CSSProperties}
    />
  );
}

/**
 * An Expression that was copied from a graph starts with the "=" that marks it there, and some people type it. The
 * editor removes it at once, because removing it at the next render would move the caret. A text may also start with a
 * "=" of its own, like a formula for a spreadsheet, so it is only removed if this change has added it.
 */
const TAKES_STORED_EXPRESSIONS = EditorState.transactionFilter.of((change) =>
  change.isUserEvent('input') && putsSignFirst(change.changes)
    ? [change, { changes: { from: 0, to: 1 }, sequential: true }]
    : change,
);

function putsSignFirst(changes: ChangeSet): boolean {
  let isFirst = false;
  changes.iterChanges((from, _to, _newFrom, _newTo, inserted) => {
    if (from === 0) isFirst = inserted.sliceString(0, 1) === '=';
  });
  return isFirst;
}
