import { cn } from '@velmora/core/look/cn';
import { type Read } from '@velmora/core/async/read';
import {
  groupByPlace,
  placeGroupFoldKey,
  type PlaceProject,
  type PlaceRow,
} from '@velmora/core/sharing/place-groups';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { Spinner } from '@velmora/ui/status/spinner';
import type { ReactNode } from 'react';
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import { SteadyRows } from '@velmora/app-shared/layout/steady-rows';

export interface PlaceGroupedListProps<Row> {
  rows: readonly Row[];
  projects: readonly PlaceProject[];
  activeId: string | null;
  loading: boolean;
  /** The state of the newest read. If it failed, an older list is still shown below the message. */
  read: Read<unknown>;
  testPrefix: string;
  /** The prefix of the keys under which the device remembers which groups are folded. */
  storagePrefix: string;
  rowAttributes?(row: Row): Record<`data-${string}`, string>;
  renderRow(row: Row): ReactNode;
  onSelect(row: Row): void;
}

/** Rows in groups that can be folded: the person's projects, then 分享, then 私人. */
export function PlaceGroupedList<Row extends PlaceRow & { id: string; is_mine: boolean }>({
  rows,
  projects,
  activeId,
  loading,
  read,
  testPrefix,
  storagePrefix,
  rowAttributes,
  renderRow,
  onSelect,
}: PlaceGroupedListProps<Row>) {
  if (loading) {
    return (
      <div className="flex h-32 items-center justify-center">
        <Spinner />
      </div>
    );
  }
  const failure = (
    <ReadFailed
      read={read}
      data-test={`${testPrefix}-load-error`}
      className={cn('justify-center', read.state === 'failed' ? 'p-6' : 'px-2 pb-2')}
    />
  );
  if (read.state === 'failed') return failure;

  return (
    // With the padding at the end, the last row can be scrolled out from under the round button.
    <div className="space-y-2 p-2 pb-20">
      {failure}
      {groupByPlace(rows, (row) => row.is_mine, projects).map((group) => (
        <SidebarFoldGroup
          key={group.key}
          title={group.title}
          count={group.rows.length}
          storageKey={placeGroupFoldKey(storagePrefix, group.key)}
          data-test={`${testPrefix}-group`}
          data-test-group={group.key}
        >
          <SteadyRows rows={group.rows}>
            {(row) => (
              <button
                {...rowAttributes?.(row)}
                key={row.id}
                type="button"
                data-test={`${testPrefix}-row`}
                data-row-id={row.id}
                aria-current={row.id === activeId || undefined}
                onClick={() => onSelect(row)}
                className={cn(
                  'block w-full cursor-pointer rounded-md py-1.5 pr-2 pl-6 text-left text-sm transition-colors',
                  row.id === activeId ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
                )}
              >
                {renderRow(row)}
              </button>
            )}
          </SteadyRows>
        </SidebarFoldGroup>
      ))}
    </div>
  );
}
