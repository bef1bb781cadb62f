import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { mayEditRow, shownFieldValues } from '@velmora/core/custom-data/row/reader-row';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import {
  useRowPendingValues,
  useRowTitleDraft,
} from '@velmora/hooks/custom-data/row-modal/use-row-modal-state';
import { useMemo } from 'react';
import { PresenceRow } from '../collab/presence-row';
import { RowModalView, type RowModalViewProps } from './view/row-modal-view';

const MOST_FACES = 2;

export interface RowModalScreenProps extends Omit<
  RowModalViewProps,
  | 'title'
  | 'values'
  | 'readonly'
  | 'headerEnd'
  | 'onTitleChange'
  | 'onFieldChange'
  | 'fieldAccess'
  | 'optionAccess'
> {
  modal: RowModal;
  /** The row, with the permissions of the person. */
  row: BoxRow;
  /** The fields that the person may see. */
  fields: readonly CustomTableField[];
  /** Everybody else who has the row open. */
  others: readonly PresenceMember[];
}

/**
 * The row with the unsaved changes. While the person types, only this component is rendered again, not the body and the
 * toolbar.
 */
export function RowModalScreen({ modal, row, fields, others, ...view }: RowModalScreenProps) {
  const title = useRowTitleDraft(modal);
  const pending = useRowPendingValues(modal);
  const values = useMemo(() => shownFieldValues(row, fields, pending), [row, fields, pending]);
  return (
    <RowModalView
      {...view}
      title={title}
      values={values}
      readonly={!mayEditRow(row)}
      fieldAccess={row.field_access}
      optionAccess={row.option_access}
      headerEnd={<PresenceRow members={others} cap={MOST_FACES} />}
      onTitleChange={modal.saves.title.type}
      onFieldChange={modal.fields.change}
    />
  );
}
