/*
 * Draws the controls that group rows: the Group Field, and once one is picked, its order, a switch
 * for empty groups and the list of groups. It keeps no state: the setting comes in as `value`, and
 * a pick goes out as a whole new setting through `onChange`. Hiding goes through callbacks of its
 * own, by token or as a switch. `GroupLine` draws one group and gets told whether it is hidden,
 * because `ListedGroup` does not carry that.
 */
import { cn } from '@velmora/core/look/cn';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupNameOf } from '@velmora/core/custom-table/row-grouping/row-group';
import {
  GROUP_ORDER_WORDS,
  withGroupField,
  type GroupKind,
  type RowGroupingSetting,
} from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';
import { NO_GROUPING_WORD, SORT_MENU_WORDS } from '@velmora/core/custom-table/row-order/sort-menu-words';
import type { SortOffer } from '@velmora/core/custom-table/row-order/sort-offers';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useId } from 'react';
import { RowsInView } from '../../layout/rows-in-view';
import { directionOptions } from './direction-options';
import { GroupName } from './group-name';

/** A group in the menu. */
export interface ListedGroup {
  key: string | null;
  /**
   * Identifies the group within the list. The same string is looked up in `value.hidden`, passed
   * to `onToggleHidden` and used as the React key, so it must be unique.
   */
  token: string;
  person?: { name: string | null; avatarUrl: string | null };
}

export interface GroupingSectionProps {
  offers: readonly SortOffer<GroupKind>[];
  value: RowGroupingSetting;
  onChange: (next: RowGroupingSetting) => void;
  /** The reason why no Group Field can be picked. Null if one can. */
  disabledReason: string | null;
  /** The groups in their order. Null if the page has none. */
  groups: { field: CustomTableField; list: readonly ListedGroup[] } | null;
  /**
   * Called with the token both to hide and to show a group; the receiver works out which from the
   * current setting.
   */
  onToggleHidden: (token: string) => void;
  onHideEmpty: (on: boolean) => void;
}

/** The part of the 排序 menu that groups the rows. */
export function GroupingSection(props: GroupingSectionProps) {
  const { offers, value, onChange, disabledReason, groups, onToggleHidden, onHideEmpty } = props;
  const id = useId();
  // Undefined without grouping, and also if the stored field is no longer offered. The select then
  // shows the choice for no grouping, and the controls below it are left out.
  const picked = offers.find(({ key }) => key === value.field);
  // Null stands for no grouping. The select uses an empty string for that, since its options need
  // a string value.
  const pickField = (field: string | null) => {
    // Picking the current field again is ignored, so it cannot disturb the setting. A real change
    // goes through `withGroupField`, as order and hidden groups belong to the old field: going
    // from 書區 in `desc` with one hidden group to 選書人 gives `asc` and none hidden.
    if (field !== value.field) onChange(withGroupField(value, field));
  };

  return (
    <>
      <Label label={SORT_MENU_WORDS.groupField} size="xs" htmlFor={`${id}-field`}>
        <SelectGroup
          id={`${id}-field`}
          value={picked?.key ?? ''}
          options={[
            { value: '', label: NO_GROUPING_WORD },
            ...offers.map(({ key, label }) => ({ value: key, label })),
          ]}
          disabled={disabledReason !== null}
          aria-describedby={disabledReason === null ? undefined : `${id}-reason`}
          onChange={(next) => pickField(next ? String(next) : null)}
        />
        {disabledReason !== null && (
          <p id={`${id}-reason`} className="text-xs text-muted">
            {disabledReason}
          </p>
        )}
      </Label>
      {picked && (
        <>
          <Label label={SORT_MENU_WORDS.groupOrder} size="xs" htmlFor={`${id}-order`}>
            <SelectGroup
              id={`${id}-order`}
              value={value.order}
              options={directionOptions(GROUP_ORDER_WORDS[picked.kind])}
              onChange={(order) => {
                // Only the order is replaced, so the field and the hidden groups stay. Picking the
                // same order again reports nothing.
                if (order !== value.order) onChange({ ...value, order: order as SortDirection });
              }}
            />
          </Label>
          <CheckRow checked={value.hideEmpty} onCheckedChange={onHideEmpty} className="-mx-2">
            {SORT_MENU_WORDS.hideEmpty}
          </CheckRow>
          {groups && (
            <RowsInView rows={groups.list}>
              {(group) => (
                <GroupLine
                  key={group.token}
                  group={group}
                  field={groups.field}
                  isHidden={value.hidden.includes(group.token)}
                  onToggleHidden={onToggleHidden}
                />
              )}
            </RowsInView>
          )}
        </>
      )}
    </>
  );
}

interface GroupLineProps extends Pick<GroupingSectionProps, 'onToggleHidden'> {
  group: ListedGroup;
  field: CustomTableField;
  isHidden: boolean;
}

/**
 * A hidden group stays in the list, only paler, because this line is where it can be shown again.
 */
function GroupLine({ group, field, isHidden, onToggleHidden }: GroupLineProps) {
  // The words name what a click will do, while the icon shows the present state: a hidden group
  // has the closed eye and the words for showing it.
  const words = isHidden ? SORT_MENU_WORDS.showGroup : SORT_MENU_WORDS.hideGroup;
  return (
    <li data-test="sort-menu-group" className="flex h-8 items-center justify-between gap-2">
      <span className={cn('flex min-w-0', isHidden && 'opacity-70')}>
        <GroupName naming={groupNameOf(field, group)} />
      </span>
      <Tooltip content={words}>
        <IconButton label={words} onClick={() => onToggleHidden(group.token)}>
          <Icon name={isHidden ? 'eyeOff' : 'eye'} />
        </IconButton>
      </Tooltip>
    </li>
  );
}
