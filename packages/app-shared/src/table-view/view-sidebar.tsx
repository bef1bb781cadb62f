import { cn } from '@velmora/core/look/cn';
import { cornerRoomClass } from '@velmora/core/layout/corner-room';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { newViewLabel } from '@velmora/core/table-view/view-words';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import type { ReactNode } from 'react';

const ICONS = { board: 'board', calendar: 'calendar', dataset: 'table' } as const;

interface ViewSidebarProps {
  kind: TableViewKind;
  /** The name of the list of views. */
  label: string;
  /** False if nothing can be created, for example offline. */
  canCreate: boolean;
  onNewView: () => void;
  /** The round button that creates a row, if the page has one. */
  newRow: ReactNode;
  className?: string;
  children: ReactNode;
}

/** The sidebar with the views of a page. The round buttons in its lower corner create a view or a row. */
export function ViewSidebar(props: ViewSidebarProps) {
  const { kind, label, canCreate, onNewView, newRow, className, children } = props;
  const buttonCount = canCreate ? (newRow ? 2 : 1) : 0;
  return (
    <>
      <nav
        aria-label={label}
        className={cn('min-h-0 flex-1 overflow-y-auto px-2 pt-2', cornerRoomClass(buttonCount), className)}
      >
        {children}
      </nav>
      {canCreate && (
        <div data-test="corner-buttons" className="absolute right-5 bottom-5 flex flex-col gap-3">
          <CreateRoundButton
            label={newViewLabel(VIEW_WORDS[kind])}
            icon={<Icon name={ICONS[kind]} />}
            data-test="new-view"
            onClick={onNewView}
          />
          {newRow}
        </div>
      )}
    </>
  );
}
