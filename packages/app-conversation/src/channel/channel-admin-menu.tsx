/*
 * Lets a member of a group be picked as its admin. The employees come from the picker's store and
 * are narrowed to the members, which become the rows of the panel, while the name on the trigger
 * is worked out from the employees followed by `people`. A press hands the id to `onPick` and
 * closes the panel; the mark moves once the parent passes changed `adminIds`.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { cn } from '@velmora/core/look/cn';
import { channelAdminLabel } from '@velmora/core/conversation/channel-editing';
import type { Employee } from '@velmora/core/conversation/conversation';
import { rowsOf } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { ParticipantPicker } from '@velmora/hooks/conversation/pickers/participant-picker';
import { FIELD_TRIGGER_CLASS } from '@velmora/ui/form/select/field-trigger-look';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { useId, useState } from 'react';
import { useStore } from 'zustand';

export interface ChannelAdminMenuProps {
  picker: ParticipantPicker;
  /** The people of the group. They name the admin until the employees were read, or if that fails. */
  people: readonly Pick<Employee, 'id' | 'name'>[];
  memberIds: readonly string[];
  adminIds: readonly string[];
  /**
   * Is also called if the pressed member is an admin already.
   */
  onPick: (id: string) => void;
}

/** This is a panel and not a select, because each member needs two lines. */
export function ChannelAdminMenu({ picker, people, memberIds, adminIds, onPick }: ChannelAdminMenuProps) {
  // Ties the label to the trigger button, whose own `aria-label` adds the name of the present
  // admin.
  const id = useId();
  const [open, setOpen] = useState(false);
  const employees = rowsOf(useStore(picker, (state) => state.found));
  // Keeps the order of the picker, not that of `memberIds`. Without employees this is empty, which
  // disables the trigger and keeps the panel shut.
  const members = employees.filter((employee) => memberIds.includes(employee.id));
  // `people` comes last, so that the label can still find a name when `employees` is empty.
  const adminName = channelAdminLabel(adminIds, [...employees, ...people]);

  // The panel needs both `open` and at least one member, so it does not stay on the screen empty
  // if the members change while it is open.
  return (
    <Label label="頻道管理員" htmlFor={id}>
      <PopoverPanel
        open={open && members.length > 0}
        onOpenChange={setOpen}
        side="top"
        align="start"
        sideOffset={4}
        className="max-h-[min(12rem,var(--radix-popper-available-height))] w-(--radix-popper-anchor-width) p-1"
        trigger={
          <button
            id={id}
            type="button"
            aria-label={`頻道管理員：${adminName}`}
            disabled={members.length === 0}
            className={cn(FIELD_TRIGGER_CLASS, adminIds.length === 0 && 'text-muted')}
          >
            <span className="grow truncate">{adminName}</span>
            <ConversationIcon name="chevron-down" className="text-muted" />
          </button>
        }
      >
        {members.map((member) => {
          // More than one row can be marked, because `adminIds` is a list.
          const isAdmin = adminIds.includes(member.id);
          return (
            <button
              key={member.id}
              type="button"
              aria-pressed={isAdmin}
              className={cn(
                'flex w-full cursor-pointer items-center gap-2 rounded-md px-2 py-1.5 text-left -outline-offset-2',
                isAdmin ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
              )}
              onClick={() => {
                onPick(member.id);
                setOpen(false);
              }}
            >
              <span className="min-w-0 grow">
                <span className="block truncate">{toVisibleText(member.name)}</span>
                <span className="block truncate text-xs text-muted">{toVisibleText(member.email)}</span>
              </span>
              {isAdmin && <ConversationIcon name="check" />}
            </button>
          );
        })}
      </PopoverPanel>
      <StatusText size="xs">管理員可以編輯頻道名稱和成員</StatusText>
    </Label>
  );
}
