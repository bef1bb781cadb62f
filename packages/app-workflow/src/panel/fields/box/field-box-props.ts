import type { NodeField } from '@velmora/core/workflow/node-form/node-type';

export interface FieldBoxProps {
  field: NodeField;
  value: string;
  onChange: (text: string) => void;
  /** The site works the braces out, so they are painted as live. */
  isExpression?: boolean;
  placeholder?: string;
  disabled?: boolean;
  autofocus?: boolean;
}

/** Between its least and its greatest height the box grows with its text. Its own inner room comes on top. */
export const BOX_HEIGHT_CLASS = 'max-h-[calc(var(--field-box-cap)+0.75rem+2px)]';
