/*
 * Draws a field name as plain text that wraps at any point, or is cut to one line with an ellipsis
 * if `truncated` is set.
 */
import { cn } from '@velmora/core/look/cn';

export interface FieldNameTextProps {
  name: string;
  struck?: boolean;
  truncated?: boolean;
  className?: string;
}

/** A field name that cannot be edited. */
export const FieldNameText = ({ name, struck = false, truncated = false, className }: FieldNameTextProps) => (
  <span
    className={cn(
      'min-w-0 text-sm',
      truncated ? 'truncate' : 'wrap-anywhere',
      struck && 'text-muted line-through',
      className,
    )}
  >
    {name}
  </span>
);
