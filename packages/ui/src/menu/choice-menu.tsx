import type { Read } from '@velmora/core/async/read';
import { unreadMenuRows } from '@velmora/core/form/unread-menu-rows';
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { DropdownMenu } from 'radix-ui';
import { useState, type ComponentProps, type ReactNode, type RefObject } from 'react';
import { Icon } from '../button/icon';
import { Tooltip } from '../tooltip/tooltip';
import { windowPadding } from '../window-padding';
import { ACTION_MENU_BOX_CLASS, ACTION_MENU_SEPARATOR_CLASS } from './action-menu-look';
import { ActionMenuRows } from './action-menu-rows';
import { OutsideTrigger } from './outside-trigger';
import { RETURNS_TO_TEXT } from './return-focus';

const CHOICE_CLASS =
  'flex min-h-8 w-full cursor-pointer items-center gap-1.5 px-2.5 py-1 text-left text-sm outline-none select-none';
const PICKED_CLASS =
  'bg-primary-wash text-primary-ink data-highlighted:bg-primary-200 dark:data-highlighted:bg-primary-800';
const UNPICKED_CLASS = 'text-ink data-highlighted:bg-surface-hover';

/** The indent is the width of the check mark and its gap, so that all names are aligned. */
const INDENT_CLASS = 'pl-5';

export interface MenuChoice<Value extends string> {
  value: Value;
  label: string;
  /** A second line below the name. */
  detail?: string;
}

interface ChoiceListProps<Value extends string> {
  value: Value | null | undefined;
  /** Called for every pick, even of the current choice. */
  onValueChange: (value: Value) => void;
  choices: readonly MenuChoice<Value>[];
  emptyText?: string;
  /** For choices that are read. Until they are, a line below the others says so, or why it has failed. */
  read?: Read<unknown>;
  /** One action at the end, below a separator. */
  footer?: { label: string; onSelect: () => void };
  contentClassName?: string;
  /** The edge of the button with which the list is aligned. */
  align?: 'start' | 'end';
}

export interface ChoiceMenuProps<Value extends string> extends ChoiceListProps<Value> {
  trigger: ReactNode;
  triggerClassName?: string;
  label?: string;
  tooltip?: string;
  disabled?: boolean;
}

/** A small button that opens a list of choices, of which at most one is picked. */
export function ChoiceMenu<Value extends string>({
  trigger,
  triggerClassName,
  label,
  tooltip,
  disabled = false,
  ...list
}: ChoiceMenuProps<Value>) {
  const [isOpen, setIsOpen] = useState(false);
  const button = (
    <DropdownMenu.Trigger className={triggerClassName} aria-label={label} disabled={disabled}>
      {trigger}
    </DropdownMenu.Trigger>
  );

  return (
    <DropdownMenu.Root open={isOpen} onOpenChange={setIsOpen} modal={false}>
      {tooltip === undefined ? button : <Tooltip content={isOpen ? null : tooltip}>{button}</Tooltip>}
      <ChoiceList {...list} />
    </DropdownMenu.Root>
  );
}

export interface ChoiceMenuOfButtonProps<Value extends string> extends ChoiceListProps<Value> {
  label: string;
  /** The button. It is rendered by the caller, and opens and closes the menu when it is clicked. */
  button: RefObject<HTMLElement | null>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** The menu of `ChoiceMenu` for a button that is shown before this code has loaded. */
export function ChoiceMenuOfButton<Value extends string>({
  label,
  button,
  open,
  onOpenChange,
  ...list
}: ChoiceMenuOfButtonProps<Value>) {
  return (
    <DropdownMenu.Root open={open} onOpenChange={onOpenChange} modal={false}>
      <DropdownMenu.Trigger asChild>
        <OutsideTrigger control={button} />
      </DropdownMenu.Trigger>
      <ChoiceList
        {...list}
        aria-label={label}
        aria-labelledby={undefined}
        // The press on the button is followed by a click, which closes the menu.
        onInteractOutside={(event) => {
          if (button.current?.contains(event.target as Node)) event.preventDefault();
        }}
      />
    </DropdownMenu.Root>
  );
}

function ChoiceList<Value extends string>({
  value,
  onValueChange,
  choices,
  emptyText,
  read,
  footer,
  contentClassName = 'w-32',
  align = 'end',
  ...box
}: ChoiceListProps<Value> &
  Pick<ComponentProps<typeof DropdownMenu.Content>, 'aria-label' | 'aria-labelledby' | 'onInteractOutside'>) {
  const picked = value ?? '';
  const pick = (next: string) => {
    const choice = choices.find((one) => one.value === next);
    if (choice) onValueChange(choice.value);
  };

  return (
    <DropdownMenu.Portal>
      <DropdownMenu.Content
        {...RETURNS_TO_TEXT}
        ref={registerMenu}
        {...box}
        align={align}
        sideOffset={4}
        collisionPadding={windowPadding()}
        className={cn(
          ACTION_MENU_BOX_CLASS,
          'max-h-[min(16rem,var(--radix-popper-available-height))]',
          contentClassName,
        )}
      >
        {choices.length === 0 && emptyText && (
          // This is a disabled item, because screen readers skip other text in a menu.
          <DropdownMenu.Item disabled className="px-2.5 py-1.5 text-xs text-muted select-none">
            {emptyText}
          </DropdownMenu.Item>
        )}
        <DropdownMenu.RadioGroup value={picked} onValueChange={pick}>
          {choices.map((choice) => {
            const isPicked = choice.value === picked;
            return (
              <DropdownMenu.RadioItem
                key={choice.value}
                value={choice.value}
                className={cn(CHOICE_CLASS, isPicked ? PICKED_CLASS : UNPICKED_CLASS)}
              >
                {isPicked && <Icon name="check" className="shrink-0" />}
                <span className={cn('min-w-0 grow', !isPicked && INDENT_CLASS)}>
                  <span className="block truncate">{toVisibleText(choice.label)}</span>
                  {choice.detail && (
                    <span className="block truncate text-xs text-muted">{toVisibleText(choice.detail)}</span>
                  )}
                </span>
              </DropdownMenu.RadioItem>
            );
          })}
        </DropdownMenu.RadioGroup>
        {read && <ActionMenuRows rows={unreadMenuRows(read)} />}
        {footer && (
          <>
            <DropdownMenu.Separator className={ACTION_MENU_SEPARATOR_CLASS} />
            <DropdownMenu.Item
              className={cn(CHOICE_CLASS, UNPICKED_CLASS)}
              onSelect={() => footer.onSelect()}
            >
              <span className={cn('truncate', INDENT_CLASS)}>{footer.label}</span>
            </DropdownMenu.Item>
          </>
        )}
      </DropdownMenu.Content>
    </DropdownMenu.Portal>
  );
}
