/*
 * Draws one table row from the columns of the plan, plus a pinned cell of buttons if the plan has
 * row actions. A column shows formatted text unless `renderCell` has a drawing for its key. A
 * pressed button hands the row's own call to `onPress`, and nothing is changed here.
 */
import { cn } from '@velmora/core/look/cn';
import { cellText } from '@velmora/core/list-table/cell-text';
import type { ListPlan, ListRow } from '@velmora/core/list-table/list-answer';
import type { OnRowAct } from '@velmora/hooks/list-table/list-table-controls';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { type ReactNode, useState } from 'react';
import { cellClassOf, PINNED_CELL_CLASS } from './cell-class';

/** Replaces the default rendering of cells. The keys are those of the columns. */
export type CellDrawings = Record<string, (row: ListRow, value: unknown) => ReactNode>;

/** In a narrow window a cell may cut off text longer than this, so its tooltip shows the whole text. */
const LONG_TEXT = 24;

export interface ListRowLineProps {
  plan: ListPlan;
  row: ListRow;
  renderCell?: CellDrawings;
  onPress: OnRowAct;
}

/**
 * The pinned cell depends on the plan and not on the row, so a row without allowed actions still
 * has the cell and its columns stay in line.
 */
export function ListRowLine({ plan, row, renderCell, onPress }: ListRowLineProps) {
  return (
    <tr data-row-id={row.id} className="border-t border-line">
      {plan.columns.map((column) => {
        const draw = renderCell?.[column.key];
        // The address is also the key, so a new address mounts a new `RowPicture`. Otherwise a
        // failure of the old picture would hide the new one.
        const picture = column.key === plan.title_key && row._picture && (
          <RowPicture key={row._picture} address={row._picture} />
        );
        // A text of 24 characters gets no tooltip, one of 25 does. A custom drawing receives the
        // raw value instead of this text.
        const text = cellText(column.type, row[column.key]);
        return (
          <td key={column.key} className={cellClassOf(column)}>
            {draw ? (
              <>
                {picture}
                {draw(row, row[column.key])}
              </>
            ) : (
              <span data-tip={text.length > LONG_TEXT ? text : undefined} className="line-clamp-4">
                {picture}
                {text}
              </span>
            )}
          </td>
        );
      })}
      {plan.row_actions.length > 0 && (
        <td className={cn(PINNED_CELL_CLASS, 'w-px bg-surface-3 px-2')}>
          <RowActionButtons plan={plan} row={row} onPress={onPress} />
        </td>
      )}
    </tr>
  );
}

/**
 * A picture that fails to load is removed, so the cell shows no broken image.
 */
function RowPicture({ address }: { address: string }) {
  const [failed, setFailed] = useState(false);
  if (failed) return null;
  return (
    <img
      src={address}
      alt=""
      className="mr-2 inline size-6 rounded-sm object-contain"
      onError={() => setFailed(true)}
    />
  );
}

/** `_calls` contains the actions that the site allows for this row. Other actions have no button. */
function RowActionButtons({ plan, row, onPress }: Omit<ListRowLineProps, 'renderCell'>) {
  // The title tells apart the same action in different rows for a screen reader. Without a title,
  // `trim` removes the space left after the label.
  const title = plan.title_key === null ? '' : cellText('text', row[plan.title_key]);

  return (
    <div className="flex justify-end gap-1">
      {plan.row_actions.map(({ key, label, tone, icon }) => {
        // Order, label and icon come from the plan, while the row supplies the call.
        const call = row._calls.find((each) => each.key === key);
        if (!call) return null;
        return (
          <IconButton
            key={key}
            label={`${label} ${title}`.trim()}
            data-tip={label}
            data-focus-key={`${key}-${row.id}`}
            tone={tone}
            onClick={() => onPress(call, row)}
          >
            <Icon name={icon} />
          </IconButton>
        );
      })}
    </div>
  );
}
