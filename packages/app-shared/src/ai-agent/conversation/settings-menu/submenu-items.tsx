/*
 * Builds the contents of a submenu from Radix dropdown items: a group of choices of which one can
 * be checked, an item that starts an action, a note and a separator. They keep no state, so the
 * caller holds the chosen value and reacts to `onPick` or `onSelect`. They must be rendered inside
 * a Radix dropdown menu, because the items read its context.
 */
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { ACTION_MENU_SEPARATOR_CLASS } from '@velmora/ui/menu/action-menu-look';
import { DropdownMenuCheck } from '@velmora/ui/menu/dropdown-menu-check';
import { MENU_ROW_CLASS } from '@velmora/ui/menu/dropdown-menu-look';
import { DropdownMenu } from 'radix-ui';
import type { ReactNode } from 'react';

// The parts of the submenu that opens beside a row of the settings menu.

const ITEM_CLASS = cn(
  MENU_ROW_CLASS,
  'gap-2 data-highlighted:bg-primary-wash data-highlighted:text-primary-ink',
);

export interface SubmenuChoice {
  value: string;
  label: string;
  /** A second line, unless it is empty. */
  detail: string;
  testId: string;
}

export interface SubmenuChoicesProps {
  /**
   * Null while nothing is chosen. No choice then gets a check mark, since the mark compares with
   * this value itself.
   */
  value: string | null;
  choices: readonly SubmenuChoice[];
  onPick(value: string): void;
  label: string;
  testId?: string;
  /**
   * Any value but null disables all the choices and is also put on each of them as `data-tip`.
   */
  blockedBy: string | null;
}

/**
 * The check mark follows `value` and not the click, so it moves only when the caller passes the
 * new value. Picking the choice that is already checked calls `onPick` again.
 */
export function SubmenuChoices({ value, choices, onPick, label, testId, blockedBy }: SubmenuChoicesProps) {
  return (
    <DropdownMenu.RadioGroup value={value ?? ''} onValueChange={onPick} aria-label={label} data-test={testId}>
      {choices.map((choice) => (
        <DropdownMenu.RadioItem
          key={choice.value}
          value={choice.value}
          disabled={blockedBy !== null}
          data-tip={blockedBy}
          data-test={choice.testId}
          data-test-value={choice.value}
          className={ITEM_CLASS}
        >
          <DropdownMenuCheck checked={choice.value === value} />
          <span className="min-w-0 grow">
            <span className="block truncate">{toVisibleText(choice.label)}</span>
            {choice.detail && (
              <span className="block text-xs text-muted">{toVisibleText(choice.detail)}</span>
            )}
          </span>
        </DropdownMenu.RadioItem>
      ))}
    </DropdownMenu.RadioGroup>
  );
}

export interface SubmenuActProps {
  children: ReactNode;
  onSelect(): void;
  testId: string;
  blockedBy: string | null;
}

/**
 * Starts with the same check part as the choices, but is never checked. `onSelect` is called
 * without the event, so a caller can't prevent its default, and Radix closes the menu after the
 * action.
 */
export function SubmenuAct({ children, onSelect, testId, blockedBy }: SubmenuActProps) {
  return (
    <DropdownMenu.Item
      disabled={blockedBy !== null}
      data-tip={blockedBy}
      data-test={testId}
      className={ITEM_CLASS}
      onSelect={() => onSelect()}
    >
      <DropdownMenuCheck checked={false} />
      {children}
    </DropdownMenu.Item>
  );
}

/** This is a disabled menu item, because screen readers skip other text in a menu. */
export function SubmenuNote({ children }: { children: ReactNode }) {
  return (
    <DropdownMenu.Item disabled className="px-3 py-1.5 text-xs/5 text-muted select-none">
      {children}
    </DropdownMenu.Item>
  );
}

export function SubmenuSeparator() {
  return <DropdownMenu.Separator className={ACTION_MENU_SEPARATOR_CLASS} />;
}
