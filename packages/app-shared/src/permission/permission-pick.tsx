/*
 * Shows a set of permissions as tags in a field and lets the user change it through checkboxes in
 * a popover. The set itself belongs to the caller: a tick is turned into a new set by the helpers
 * in `permission-sets`, sent out through `onChange`, and appears here once the caller passes it
 * back as `value`. The helpers receive the options too, because holding one permission can imply
 * another.
 */
import { cn } from '@velmora/core/look/cn';
import { POPUP_CLASS } from '@velmora/core/form/popup-look';
import type { PermissionOption } from '@velmora/core/permission/permission-answer';
import { NO_PERMISSION_SELECTED } from '@velmora/core/permission/permission-words';
import {
  holdsPermission,
  isLocked,
  mayDeselect,
  withPermissionSelected,
  withPermissionDeselected,
  permissionLabels,
} from '@velmora/core/permission/permission-sets';
import { Icon } from '@velmora/ui/button/icon';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import {
  FIELD_TRIGGER_CLASS,
  FIELD_TRIGGER_IN_GROUP_CLASS,
} from '@velmora/ui/form/select/field-trigger-look';
import { useInInputGroup } from '@velmora/ui/form/input-group';
import { Popover } from 'radix-ui';
import { useState, type ComponentProps } from 'react';
import { PermissionTags } from './permission-tags';

/**
 * The button's own `value` and `onChange` give way to versions for a set. `ref` is left out
 * because the component needs the trigger's ref for itself.
 */
export interface PermissionPickProps extends Omit<ComponentProps<'button'>, 'value' | 'onChange' | 'ref'> {
  value: readonly string[];
  options: readonly PermissionOption[];
  /**
   * Receives the complete new set, not just the permission that was ticked or unticked.
   */
  onChange: (permissions: string[]) => void;
  /** If true, the last permission cannot be removed, as in a row of a Grant List. */
  keepsOne?: boolean;
  placeholder?: string;
}

/** Shows permissions as tags, and opens a list of checkboxes. */
export function PermissionPick({
  value,
  options,
  onChange,
  keepsOne = false,
  placeholder = NO_PERMISSION_SELECTED,
  className,
  ...rest
}: PermissionPickProps) {
  // State instead of a ref object: storing the element causes another render, in which
  // `useInInputGroup` can look at it. During the first render it is still null.
  const [element, setElement] = useState<HTMLElement | null>(null);
  const isCell = useInInputGroup(element);
  const labels = permissionLabels(value, options);

  // `rest` comes before `ref` and `className`, so a caller's props cannot displace them. The
  // popover repeats the trigger's label, which gives the opened list a name as well.
  return (
    <Popover.Root>
      <Popover.Trigger
        role="combobox"
        {...rest}
        ref={setElement}
        className={cn(isCell ? FIELD_TRIGGER_IN_GROUP_CLASS : FIELD_TRIGGER_CLASS, className)}
      >
        <span className="min-w-0 text-muted">
          {labels.length > 0 ? <PermissionTags labels={labels} /> : placeholder}
        </span>
        <Icon name="chevronDown" className="ml-auto shrink-0 text-muted" />
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          align="start"
          sideOffset={4}
          collisionPadding={8}
          aria-label={rest['aria-label']}
          data-test="word-set-pick-popover"
          className={cn(POPUP_CLASS, 'min-w-(--radix-popover-trigger-width) outline-none')}
        >
          <div className="max-h-63 overflow-y-auto py-1">
            {options.map(({ value: permission, label }) => {
              // Not a plain lookup in `value`: for a grant with only `edit`, the `view` box is
              // ticked too.
              const isTicked = holdsPermission(permission, value, options);
              // Without the check for `isTicked`, permissions that are not held could be blocked
              // as well. Example: `edit` is unticked and `view` remains; `view` can then not be
              // removed, but `edit` can still be ticked again.
              const isLastPermission = keepsOne && isTicked && !mayDeselect(permission, value, options);
              // A locked permission is off with or without `keepsOne`.
              const isOff = isLocked(permission, value, options) || isLastPermission;
              return (
                <label
                  key={permission}
                  className={cn(
                    'flex items-center gap-2 px-2.5 py-1.5 text-sm select-none',
                    isOff ? 'cursor-not-allowed text-muted' : 'cursor-pointer hover:bg-surface-hover',
                  )}
                >
                  <Checkbox
                    checked={isTicked}
                    disabled={isOff}
                    data-test={`word-set-pick-${permission}`}
                    onCheckedChange={(ticks) =>
                      onChange(
                        (ticks ? withPermissionSelected : withPermissionDeselected)(
                          value,
                          permission,
                          options,
                        ),
                      )
                    }
                  />
                  {label}
                </label>
              );
            })}
          </div>
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}
