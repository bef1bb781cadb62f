import { cn } from '@velmora/core/look/cn';
import { nodeIcon } from '@velmora/core/workflow/canvas/node-icon';

export interface NodeTypeIconProps {
  /** The icon's name in the node type. An unknown one is drawn as a question mark. */
  name: string;
  className?: string;
}

export const NodeTypeIcon = ({ name, className }: NodeTypeIconProps) => (
  <span
    className={cn('inline-flex shrink-0 leading-none', className)}
    // Safe to insert: the drawings are the program's own, and the site only names them.
    dangerouslySetInnerHTML={{ __html: nodeIcon(name) }}
  />
);
