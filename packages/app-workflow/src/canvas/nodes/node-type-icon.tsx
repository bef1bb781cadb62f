import { cn } from '@velmora/core/look/cn';
import { nodeIcon } from '@velmora/core/workflow/canvas/node-icon';

export interface NodeTypeIconProps {
  /** The icon's name in the node type. For an unknown one, a question mark is shown. */
  name: string;
  className?: string;
}

export const NodeTypeIcon = ({ name, className }: NodeTypeIconProps) => (
  <span
    className={cn('inline-flex shrink-0 leading-none', className)}
    // This is safe, because the drawings are the program's own, and the site only sends their names.
    dangerouslySetInnerHTML={{ __html: nodeIcon(name) }}
  />
);
