import { SteadyRows, type SteadyRowsProps } from '@velmora/app-shared/layout/steady-rows';
import { PINNED_CELL_CLASS, TABLE_BOX_CLASS } from '@velmora/app-shared/list-table/cell-class';
import { cn } from '@velmora/core/look/cn';
import { formatDate } from '@velmora/core/settings/project/members/format-date';
import { useFirstRowsFirst } from '@velmora/hooks/shared/use-first-rows-first';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import type { ReactNode } from 'react';

const CELL_CLASS = 'h-9 px-3 py-1 text-left font-normal';

/**
 * The members of a project, or the people who are about to join. The last column has no title and contains the buttons.
 */
export function PeopleTable<Person extends { id: string }>({
  columns,
  rows,
  children,
}: { columns: readonly string[] } & Pick<SteadyRowsProps<Person>, 'rows' | 'children'>) {
  return (
    <TooltipBox>
      <div className={TABLE_BOX_CLASS}>
        <table className="w-full text-sm">
          <thead className="bg-surface-4 text-muted">
            <tr>
              {columns.map((title) => (
                <th key={title} scope="col" className={cn(CELL_CLASS, 'whitespace-nowrap')}>
                  {title}
                </th>
              ))}
              <td className={cn(PINNED_CELL_CLASS, 'bg-surface-4')} />
            </tr>
          </thead>
          <SteadyRows as="tbody" rows={useFirstRowsFirst(rows)}>
            {children}
          </SteadyRows>
        </table>
      </div>
    </TooltipBox>
  );
}

export interface PeopleRowProps {
  id: string;
  cells: readonly ReactNode[];
  children: ReactNode;
}

export function PeopleRow({ id, cells, children }: PeopleRowProps) {
  return (
    <tr data-row-id={id} className="border-t border-line">
      {cells.map((cell, at) => (
        <td key={at} className={cn(CELL_CLASS, 'min-w-20 wrap-anywhere')}>
          {cell}
        </td>
      ))}
      <td className={cn(PINNED_CELL_CLASS, 'w-px bg-surface-3 px-3')}>
        <div className="flex justify-end gap-3">{children}</div>
      </td>
    </tr>
  );
}

/** In a narrow column it wraps before the @, and not in the middle of a word. */
export function EmailCell({ email: sent }: { email: string }) {
  const email = toVisibleText(sent);
  const at = email.indexOf('@');
  return (
    <span className="inline-block max-w-60 wrap-break-word">
      {email.slice(0, at)}
      <wbr />
      {email.slice(at)}
    </span>
  );
}

/** In a narrow column it wraps before the time, and not inside of the date. */
export function TimeCell({ iso }: { iso: string }) {
  const [day, hour] = formatDate(iso).split(' ');
  return (
    <>
      <span className="whitespace-nowrap">{day}</span> {hour}
    </>
  );
}

/** However long a name is, the row keeps its height. */
export const NameCell = ({ children }: { children: string }) => (
  <span className="line-clamp-3">{toVisibleText(children)}</span>
);
