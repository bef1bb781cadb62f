/*
 * Draws the filter menu of a page: a line for each field of a view that can be filtered, then the
 * Row State and a button that clears. `useRowFilterTabs` settles which view is shown, and that
 * view decides both which lines `FilterLines` draws and where a new value goes. Changes pass
 * through one `flow`, built on the `onSet` of the shown tab and the callbacks of the page, and the
 * new values come back as props. Without a view a note takes the place of the lines; a single view
 * shows its lines alone, and two or more get vertical tabs.
 */
import { filterLinesOf } from '@velmora/core/custom-table/row-filter/filter-line';
import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { ROW_STATE_CHOICES, type RowState } from '@velmora/core/custom-table/row-filter/row-state';
import {
  useRowFilterMenu,
  type RowFilterMenuFlow,
} from '@velmora/hooks/custom-table/row-filter/use-row-filter-menu';
import type { RowFilterTab } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import type { PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { TabPanel, TabsWithPanels } from '@velmora/ui/tabs/tabs-with-panels';
import { useId, useState } from 'react';
import { CountBadge } from '../../table-view/bar-menu';
import { FilterLineControl } from './filter-line-control';

export interface RowFilterMenuProps {
  /** One tab for each view on the page, in their order. */
  tabs: readonly RowFilterTab[];
  /** The current Row State of the page. */
  view: RowState;
  /** Whether 「清除篩選」 would change anything. */
  canClear: boolean;
  /** Clears the filters of all views on the page, and sets the Row State to 一般. */
  onClear: () => void;
  /**
   * Receives the next Row State. The select shows `view`, so a pick stays visible only if the page
   * passes the new state back.
   */
  onPickView: (next: RowState) => void;
  /**
   * Ties the menu element and its keys to the popover around it, and lets the menu take the focus
   * back after a clear.
   */
  focus: PopoverFocus;
}

/**
 * A single view needs no tab to tell it apart, so tabs start at two: lengths 0 and 1 give false, 2
 * gives true.
 */
export const showsTabs = (tabs: readonly unknown[]): boolean => tabs.length > 1;

/** The menu with the filters of a page. The page stores them. */
export function RowFilterMenu({ tabs, view, canClear, onClear, onPickView, focus }: RowFilterMenuProps) {
  // `shown` is undefined if the page has no view, so the code below must allow for that.
  const { shown, show } = useRowFilterTabs(tabs);
  const flow = useRowFilterMenu({
    view,
    // A value goes to the view shown in the latest render. Without a view it is dropped.
    onSet: (key, value) => shown?.onSet(key, value),
    onClear,
    onPickView,
  });
  const stateId = useId();
  // The key mounts the lines afresh when another view is shown, so that state held inside a
  // control is not carried from one view to the next.
  const lines = shown && <FilterLines key={shown.key} tab={shown} flow={flow} />;

  return (
    <div
      ref={focus.holdMenu}
      role="group"
      aria-label={ROW_FILTER_WORDS.filter}
      tabIndex={-1}
      onKeyDown={focus.onMenuKeyDown}
      className="flex flex-col gap-3 p-3 outline-none"
    >
      {!shown && <MenuNote>{ROW_FILTER_WORDS.needsTable}</MenuNote>}
      {shown && !showsTabs(tabs) && lines}
      {shown && showsTabs(tabs) && (
        <TabsWithPanels
          value={shown.key}
          onValueChange={show}
          tabs={tabs.map((tab) => ({ ...tab, value: tab.key }))}
          testPrefix="row-filter-tab"
          label={ROW_FILTER_WORDS.tabs}
          orientation="vertical"
          activationMode="automatic"
          className="flex gap-3"
          listClassName="sticky top-3 flex w-32 shrink-0 flex-col gap-1 self-start"
          tabClassName="flex h-8 cursor-pointer items-center gap-1.5 rounded-md px-2 text-left text-muted transition-colors hover:bg-surface-hover data-[state=active]:bg-primary-wash data-[state=active]:text-primary-ink"
          drawTab={({ name, count }) => (
            <>
              <span className="min-w-0 flex-1 truncate">{name}</span>
              {count > 0 && <CountBadge count={count} />}
            </>
          )}
        >
          <TabPanel value={shown.key} className="min-w-0 flex-1">
            {lines}
          </TabPanel>
        </TabsWithPanels>
      )}
      <hr className="-mx-3 border-line" />
      <Label label={ROW_FILTER_WORDS.rowState} size="xs" htmlFor={stateId}>
        <SelectGroup
          id={stateId}
          value={view}
          options={ROW_STATE_CHOICES}
          onChange={(next) => flow.pickRowState(next as RowState | null)}
        />
      </Label>
      <Button
        variant="link"
        disabled={!canClear}
        onClick={() => {
          flow.clearAll();
          // The button may be disabled now, and would lose the focus.
          focus.focusMenu();
        }}
        className="self-end"
      >
        {ROW_FILTER_WORDS.clear}
      </Button>
    </div>
  );
}

/**
 * The menu always opens on the first tab. It also returns to that tab when the view of the current one is removed from
 * the page.
 */
function useRowFilterTabs(tabs: readonly RowFilterTab[]) {
  // A key is kept instead of the tab itself, because `tabs` may be a new list with new counts and
  // filters on each render.
  const [picked, show] = useState<string | null>(null);
  // The fallback is worked out while rendering, so there is no render with a removed tab. `picked`
  // is not reset: if that view comes back while the menu is open, its tab is shown again.
  return { shown: tabs.find(({ key }) => key === picked) ?? tabs[0], show };
}

/**
 * A line without an entry in `tab.filter` gets null as its value. The React key comes from
 * `flow.keyOf` and not from `line.key`, so the flow decides when a control is mounted afresh.
 */
function FilterLines({ tab, flow }: { tab: RowFilterTab; flow: RowFilterMenuFlow }) {
  const lines = filterLinesOf(tab.table, tab.fieldAccess);
  if (lines.length === 0) return <MenuNote>{ROW_FILTER_WORDS.nothingToFilter}</MenuNote>;
  return (
    <div className="flex flex-col gap-3">
      {lines.map((line) => (
        <Label key={flow.keyOf(line)} label={line.name} size="xs" data-test="filter-line">
          <FilterLineControl
            line={line}
            value={tab.filter[line.key] ?? null}
            onChange={(value) => flow.setLine(line.key, value)}
          />
        </Label>
      ))}
    </div>
  );
}

const MenuNote = ({ children }: { children: string }) => <p className="text-sm text-muted">{children}</p>;
