/*
 * Draws one workflow as a button in the sidebar: a dot that tells whether it is active, the name,
 * and the project's name if the parent asks for it. The row keeps no state. The parent decides
 * which row is open, and gets the id back when the row is pressed.
 */
import { cn } from '@velmora/core/look/cn';
import { activeWord } from '@velmora/core/workflow/list/workflow-list';
import type { WorkflowListRow } from '@velmora/core/workflow/workflow-endpoints';

export interface WorkflowRowProps {
  row: WorkflowListRow;
  /** True if the group does not tell the project. */
  showsProject: boolean;
  /**
   * Sets aria-current. False becomes undefined there, because React would otherwise render the
   * attribute with the text "false".
   */
  isOpen: boolean;
  onOpen: (id: string) => void;
}

export const WorkflowRow = ({
  row: { id, name, project, is_active: isActive },
  showsProject,
  isOpen,
  onOpen,
}: WorkflowRowProps) => (
  <button
    type="button"
    data-row-id={id}
    aria-current={isOpen || undefined}
    onClick={() => onOpen(id)}
    className={cn(
      'flex min-h-8 w-full cursor-pointer items-baseline gap-2 rounded-md py-1.5 pr-2 pl-2.5 text-left text-sm transition-colors',
      isOpen ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
    )}
  >
    <span
      role="img"
      aria-label={activeWord(isActive)}
      className={cn(
        'size-2 shrink-0 -translate-y-px rounded-full',
        isActive ? 'bg-success' : 'border border-edge',
      )}
    />
    <span className="min-w-0 flex-1">
      <span className="block truncate">{name}</span>
      {showsProject && project && <span className="block truncate text-xs text-muted">{project.name}</span>}
    </span>
  </button>
);
