import type { NodeField } from '@velmora/core/workflow/node-form/node-type';

export interface FieldBoxProps {
  field: NodeField;
  value: string;
  onChange: (text: string) => void;
  /** The site evaluates the text in braces, so the editor highlights it. */
  isExpression?: boolean;
  placeholder?: string;
  disabled?: boolean;
  autofocus?: boolean;
}

/** The input grows with its text up to this height. The padding and the border are added to it. */
export const BOX_HEIGHT_CLASS = 'max-h-[calc(var(--field-box-cap)+0.75rem+2px)]';
