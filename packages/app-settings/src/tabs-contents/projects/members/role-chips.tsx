/*
 * Shows the roles of a member as chips in a button, which opens a panel with a checkbox for each
 * role that can be given. The chips follow `roles`, while the checkboxes follow the ticks of
 * `useRoleTicks`, which can be ahead of them during a save. A click may first have to be
 * confirmed. Then it changes the ticks, and the parent gets the complete new set to save.
 */
import { cn } from '@velmora/core/look/cn';
import { noneWords, loadedRead } from '@velmora/core/async/read';
import type { RoleReference } from '@velmora/core/settings/project/members/member-requests';
import {
  MEMBER_COLUMN_WORDS,
  ownRoleRemovalQuestion,
} from '@velmora/core/settings/project/members/member-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import { useRoleTicks } from '@velmora/hooks/settings/project/members/use-role-ticks';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useState } from 'react';
import { createPortal } from 'react-dom';

export interface RoleChipsProps {
  /** The roles of the member, as they were last read. */
  roles: RoleReference[];
  /**
   * When this is empty, the panel says that there are no roles to give.
   */
  options: readonly RoleReference[];
  /**
   * When false, the button is really disabled. `disabled` sets only `aria-disabled`, so the button
   * can keep the focus during a save.
   */
  editable: boolean;
  /** Whether the member is the person, who may not be able to take a role back. */
  isSelf?: boolean;
  /** True while a change of the member is being saved. An open panel can still be used meanwhile. */
  disabled?: boolean;
  onOpen?(): void;
  /** Called after each change with all roles of the member, and the one that has changed. */
  onChange(roles: RoleReference[], changed: RoleReference): void;
}

export function RoleChips({
  roles,
  options,
  editable,
  isSelf = false,
  disabled = false,
  onOpen,
  onChange,
}: RoleChipsProps) {
  const askToConfirm = useAskToConfirm();
  const { ticked, tick } = useRoleTicks(roles, disabled);
  const [isOpen, setIsOpen] = useState(false);

  // Only opening is refused during a save. The button still receives clicks then, so the check has
  // to be here. Closing must pass, or an open panel would be stuck until the save has ended.
  function toggle(opens: boolean): void {
    if (opens && disabled) return;
    setIsOpen(opens);
    if (opens) onOpen?.();
  }

  async function change(role: RoleReference): Promise<void> {
    // Has to be read before `tick` changes the ticks: a role that is ticked now is one that the
    // click takes away.
    const isRemoved = ticked.some(({ id }) => id === role.id);
    // Asks only when the person takes away a role of their own. Without their consent it returns
    // before `tick` and `onChange`, so the checkbox stays ticked and nothing is saved.
    if (isSelf && isRemoved && !(await askToConfirm.ask(ownRoleRemovalQuestion(role.name)))) return;
    // With A and B ticked, a click on C reports A, B and C as the roles, and C as the one that has
    // changed.
    onChange(tick(role), role);
  }

  // While the panel is open, an invisible layer covers the page, so a click beside the panel
  // doesn't also press what lies below. It is placed in the body, where the table can't clip it.
  return (
    <>
      {isOpen &&
        createPortal(<div data-test="role-panel-backdrop" className="fixed inset-0 z-40" />, document.body)}
      <PopoverPanel
        open={isOpen}
        onOpenChange={toggle}
        align="start"
        sideOffset={4}
        className="w-56 p-1"
        trigger={
          <button
            type="button"
            disabled={!editable}
            aria-disabled={disabled}
            className={cn(
              'min-h-7 max-w-full rounded-md border px-1.5 py-0.5 text-left transition-colors',
              editable ? 'cursor-pointer border-edge hover:bg-surface-hover' : 'border-transparent',
              disabled && 'cursor-not-allowed opacity-50',
            )}
          >
            <span className="flex flex-wrap items-center gap-1">
              <span className="sr-only">{MEMBER_COLUMN_WORDS.roles}</span>
              {roles.length === 0
                ? '—'
                : roles.map(({ id, name }) => (
                    <Pill key={id} className="max-w-40 truncate">
                      {toVisibleText(name)}
                    </Pill>
                  ))}
            </span>
          </button>
        }
      >
        <ReadLine read={loadedRead(options)} none={noneWords('沒有可指派的角色。')} className="p-2" />
        {options.map((role) => (
          <CheckRow
            key={role.id}
            checked={ticked.some(({ id }) => id === role.id)}
            onCheckedChange={() => void change(role)}
          >
            <span className="wrap-anywhere">{toVisibleText(role.name)}</span>
          </CheckRow>
        ))}
      </PopoverPanel>
    </>
  );
}
