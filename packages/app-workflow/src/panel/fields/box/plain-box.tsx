/*
 * Edits the text of a field in a plain textarea that grows with its content. It keeps no text of
 * its own: `value` comes from the parent, and an edit goes back through `onChange`. In an
 * Expression, `withoutTypedSign` compares the old text with the new one first, so that a typed "="
 * is not added to the text.
 */
import { cn } from '@velmora/core/look/cn';
import { withoutTypedSign } from '@velmora/core/workflow/node-form/expression/expression-value';
import { boxHeightVars } from '@velmora/core/workflow/node-form/expression/field-box-height';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import type { CSSProperties, Ref } from 'react';
import { useFieldId } from '../field-id';
import { BOX_HEIGHT_CLASS, type FieldBoxProps } from './field-box-props';

export function PlainBox({
  field,
  value,
  onChange,
  isExpression,
  placeholder,
  disabled,
  autofocus,
  ref,
}: FieldBoxProps & { ref?: Ref<HTMLTextAreaElement> }) {
  // Keep `rows={1}`: the tests of the form recognize this box by it, and wait until it has been
  // replaced.
  return (
    <Textarea
      ref={ref}
      id={useFieldId(field)}
      rows={1}
      value={value}
      onChange={(text) => onChange(isExpression ? withoutTypedSign(value, text) : text)}
      placeholder={placeholder}
      disabled={disabled}
      autoFocus={autofocus}
      className={cn(
        'block min-h-[calc(var(--field-box-floor)+0.75rem+2px)] resize-none field-sizing-content',
        BOX_HEIGHT_CLASS,
      )}
      style={boxHeightVars(field.rows) as CSSProperties}
    />
  );
}
