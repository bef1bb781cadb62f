/*
 * Shows one typed value, as plain text when read-only and otherwise in a text box. A prefix and
 * suffix are drawn around the box but never put into its text, so they cannot become part of the
 * value.
 */
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { oneValueOf } from '@velmora/core/custom-table/field-input/typed-values';
import { withAffix } from '@velmora/core/custom-table/field-layout/field-affix';
import { InputGroup, InputGroupText } from '@velmora/ui/form/input-group';
import type { FieldKindProps } from '../field-input-props';
import { ShownValue } from '../shown-value';
import { TextBox } from './text-box';

/** The input for one typed value. */
export function FieldTextInput({ field, value, readonly, inGrid, cut, affix, onChange }: FieldKindProps) {
  const text = oneValueOf(value);
  // Here prefix and suffix join the text itself. An empty text is drawn without them, so no lone
  // unit appears.
  if (readonly) {
    return (
      <ShownValue inGrid={inGrid} cut={cut}>
        {text && withAffix(drawnText(text), affix)}
      </ShownValue>
    );
  }
  if (!affix) return <TextBox field={field} text={text} onChange={onChange} />;
  // Either side may be null, and then only the other one is drawn.
  return (
    <InputGroup>
      {affix.prefix !== null && <InputGroupText>{affix.prefix}</InputGroupText>}
      <TextBox field={field} text={text} inGroup onChange={onChange} />
      {affix.suffix !== null && <InputGroupText>{affix.suffix}</InputGroupText>}
    </InputGroup>
  );
}
