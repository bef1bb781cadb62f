/*
 * Turns a list of row descriptions into Radix menu items. A divider becomes a separator at once;
 * other rows go through a fixed order of cases, heading, switch, link and plain item, and share
 * one look and one way to draw their words. The kind of row also decides whether choosing it
 * leaves the menu open.
 */
import type { ActionMenuAct, ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { DropdownMenu } from 'radix-ui';
import { Icon } from '../button/icon';
import { ToggleLook } from '../form/choices/toggle';
import { ACTION_MENU_SEPARATOR_CLASS, HEADING_CLASS, rowClass } from './action-menu-look';

/** The items of all action menus. They must be inside of a Radix dropdown menu. */
export function ActionMenuRows({ rows }: { rows: readonly ActionMenuRow[] }) {
  return rows.map((row, index) => {
    if (!row.divider) return <Row key={row.key} row={row} />;
    // A divider may come without a key, and then takes its position in the list, such as
    // "divider-1" for the second row.
    const key = row.key ?? `divider-${index}`;
    return <DropdownMenu.Separator key={key} className={ACTION_MENU_SEPARATOR_CLASS} />;
  });
}

function Row({ row }: { row: ActionMenuAct }) {
  const { label, disabled, run } = row;
  // The first case that fits wins: a heading never calls its `run`, and a switch that also has an
  // `href` does not become a link.
  if (row.heading) return <DropdownMenu.Label className={HEADING_CLASS}>{label}</DropdownMenu.Label>;

  const look = { disabled, className: rowClass(row) };
  if (row.toggle) {
    const isOn = row.active === true;
    return (
      <DropdownMenu.CheckboxItem
        {...look}
        checked={isOn}
        onSelect={(event) => {
          // Radix closes the menu after a choice unless the event is prevented; a switch stays in
          // view to show its new state.
          event.preventDefault();
          run?.();
        }}
      >
        <Words row={row} />
        <ToggleLook on={isOn} className="-my-0.5" />
      </DropdownMenu.CheckboxItem>
    );
  }
  if (row.href !== undefined) {
    return (
      <DropdownMenu.Item {...look} asChild onSelect={() => run?.()}>
        <a href={disabled ? undefined : row.href} target="_blank" rel="noopener noreferrer">
          <Words row={row} />
          <Icon name="external" className={ICON_CLASS} />
        </a>
      </DropdownMenu.Item>
    );
  }
  return (
    <DropdownMenu.Item
      {...look}
      onSelect={(event) => {
        if (row.keepsOpen) event.preventDefault();
        else allowFocusToLeave(event.target as Element);
        run?.();
      }}
    >
      <Words row={row} />
    </DropdownMenu.Item>
  );
}

/**
 * An item acts while its menu is still open, and a modal menu would take the focus from an input that the action shows.
 */
function allowFocusToLeave(row: Element): void {
  const menu = row.closest<HTMLElement>('[role=menu]');
  if (!menu) return;
  // This must come before `run`: nothing inside of an inert element can take the focus. The
  // microtask waits until the code that is now running has ended, and then makes the menu usable
  // again.
  menu.inert = true;
  queueMicrotask(() => (menu.inert = false));
}

const ICON_CLASS = 'shrink-0 text-muted in-data-highlighted:text-current';

function Words({ row: { icon, label, danger } }: { row: ActionMenuAct }) {
  return (
    <>
      {icon && <Icon name={icon} className={danger ? 'shrink-0' : ICON_CLASS} />}
      <span className="min-w-0 grow wrap-anywhere">{toVisibleText(label)}</span>
    </>
  );
}
