/*
 * Draws the button in a column's title and the menu it opens, for freezing, wrapping and choosing
 * a statistic. Only the open state and the button element are kept here. The settings come in as
 * props, and choosing an item closes the menu and reports the wanted value, so the marks in the
 * menu change only when the parent passes new props.
 */
import { cn } from '@velmora/core/look/cn';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import type { ColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import type { OfferedGroup } from '@velmora/core/dataset/statistics/offered-statistics';
import { NO_STATISTIC_WORD } from '@velmora/core/dataset/statistics/statistic-picks';
import { Icon } from '@velmora/ui/button/icon';
import { ToggleLook } from '@velmora/ui/form/choices/toggle';
import { DropdownMenu } from '@velmora/ui/menu/dropdown-menu';
import { DropdownMenuCheck } from '@velmora/ui/menu/dropdown-menu-check';
import { DropdownMenuItem } from '@velmora/ui/menu/dropdown-menu-item';
import { MENU_ROW_CLASS, MENU_ROW_HOVER_CLASS } from '@velmora/ui/menu/dropdown-menu-look';
import { DropdownMenuSub } from '@velmora/ui/menu/dropdown-menu-sub';
import { useId, useState, type ReactNode } from 'react';
import { HEAD_TOOL_CLASS } from './head-tool-look';

interface ColumnMenuProps {
  frozen: boolean;
  offersWrap: boolean;
  wrapped: boolean;
  offeredGroups: readonly OfferedGroup[];
  /** The statistic of the column. A newer site may send one that this version does not know. */
  statistic: string | null;
  /** True while a setting of a column is being saved. The site accepts one at a time. */
  saving: boolean;
  /**
   * Receives the wanted state and not a toggle signal: the item of a frozen column sends false.
   * `onWrap` works the same way.
   */
  onFreeze: (on: boolean) => void;
  onWrap: (on: boolean) => void;
  /**
   * Null stands for no statistic.
   */
  onStatistic: (kind: ColumnStatistic | null) => void;
}

const ROW_CLASS = cn(MENU_ROW_CLASS, MENU_ROW_HOVER_CLASS);

/** The menu of a column. Its settings apply to everybody who opens the view. */
export function ColumnMenu(props: ColumnMenuProps) {
  const { frozen, offersWrap, wrapped, offeredGroups, statistic, saving } = props;
  const [isOpen, setIsOpen] = useState(false);
  // The element is kept in state and not in a ref, because setting it must cause a render that
  // gives the menu its `reference`. Until then it is null and is passed as undefined.
  const [icon, setIcon] = useState<HTMLElement | null>(null);
  // Several columns have a button with the same `data-test`, so this id gives each one its own
  // selector for `inside`. The value is quoted in that selector because ids from React can contain
  // characters that an unquoted CSS value does not allow.
  const key = useId();
  // Returns a handler, so nothing is called while the rows are being built. The menu is told to
  // close before the setting is reported.
  const choose = (act: () => void) => () => {
    setIsOpen(false);
    act();
  };

  // The row for no statistic is checked only if `statistic` is null. A kind that is not among the
  // offered ones therefore checks no row at all, not even that one. `testId` is also the React
  // key, which is why the row with a null kind needs the word 'none'.
  const statisticRow = (kind: ColumnStatistic | null, label: string, testId: string) => (
    <StatisticRow
      key={testId}
      data-test={`column-menu-statistic-${testId}`}
      checked={statistic === kind}
      onSelect={choose(() => props.onStatistic(kind))}
    >
      {label}
    </StatisticRow>
  );

  // A submenu of statistics is marked as soon as one of its kinds is the current one, so the
  // choice can be found without opening each submenu.
  return (
    <>
      <button
        ref={setIcon}
        type="button"
        data-test="column-menu-icon"
        data-column-menu-icon={key}
        aria-label={GRID_WORDS.columnMenu}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        disabled={saving}
        onClick={() => setIsOpen(!isOpen)}
        className={HEAD_TOOL_CLASS}
      >
        <Icon name="chevronDown" />
      </button>
      <DropdownMenu
        open={isOpen}
        onOpenChange={setIsOpen}
        reference={icon ?? undefined}
        side="bottom"
        align="end"
        inside={[`[data-column-menu-icon="${key}"]`]}
        data-test="column-menu"
        aria-label={GRID_WORDS.columnMenu}
        className="w-44"
      >
        <DropdownMenuItem
          data-test="column-menu-freeze"
          className={ROW_CLASS}
          onSelect={choose(() => props.onFreeze(!frozen))}
        >
          {frozen ? GRID_WORDS.unfreeze : GRID_WORDS.freeze}
        </DropdownMenuItem>
        <DropdownMenuSub label={GRID_WORDS.statistics} className="w-40">
          {statisticRow(null, NO_STATISTIC_WORD, 'none')}
          {offeredGroups.map(({ group, label, kinds }) => (
            <DropdownMenuSub
              key={group}
              label={label}
              checked={kinds.some(({ kind }) => kind === statistic)}
              className="w-40"
            >
              {kinds.map(({ kind, label: words }) => statisticRow(kind, words, kind))}
            </DropdownMenuSub>
          ))}
        </DropdownMenuSub>
        {offersWrap && (
          <DropdownMenuItem
            data-test="column-menu-wrap"
            role="menuitemcheckbox"
            aria-checked={wrapped}
            className={ROW_CLASS}
            onSelect={choose(() => props.onWrap(!wrapped))}
          >
            <span className="grow">{GRID_WORDS.wrap}</span>
            <ToggleLook on={wrapped} />
          </DropdownMenuItem>
        )}
      </DropdownMenu>
    </>
  );
}

interface StatisticRowProps {
  checked: boolean;
  onSelect: () => void;
  children: ReactNode;
  'data-test': string;
}

/**
 * `rest` carries `onSelect` and the test id to the item. Role and checked state follow the spread,
 * so they win over anything in it. The role is that of a radio item because a column has one
 * statistic at a time.
 */
function StatisticRow({ checked, children, ...rest }: StatisticRowProps) {
  return (
    <DropdownMenuItem {...rest} role="menuitemradio" aria-checked={checked} className={ROW_CLASS}>
      <DropdownMenuCheck checked={checked} />
      {children}
    </DropdownMenuItem>
  );
}
