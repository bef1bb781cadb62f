import { cn } from '@velmora/core/cn';
import { nodeIcon } from '@velmora/core/workflow/canvas/node-icon';

export interface NodeTypeIconProps {
  /** As the node type names it. One that the program lacks is a question mark. */
  name: string;
  className?: string;
}

export const NodeTypeIcon = ({ name, className }: NodeTypeIconProps) => (
  <span
    className={cn('inline-flex shrink-0 leading-none', className)}
    // Fixed drawings of our own: the site only names them.
    dangerouslySetInnerHTML={{ __html: nodeIcon(name) }}
  />
);
