/*
 * Draws the capability catalog as labelled groups of checkboxes. It keeps no selection of its own:
 * `held` decides what is checked, and a click passes a new list to `onChange`, so a box changes
 * only once the parent hands that list back.
 */
import { capabilityGroups, toggleCapability } from '@velmora/core/settings/project/roles/role-cards';
import type { CapabilityItem } from '@velmora/core/settings/project/roles/role-requests';
import { CheckboxWithNote } from '@velmora/ui/form/choices/checkbox-with-note';
import { useId } from 'react';

export interface CapabilityChecksProps {
  catalog: readonly CapabilityItem[];
  /** The selected values. */
  held: readonly string[];
  disabled: boolean;
  /** Called with the whole new list. */
  onChange(held: string[]): void;
}

export function CapabilityChecks({ catalog, held, disabled, onChange }: CapabilityChecksProps) {
  // Prefixed to each group's key, because several role cards can be open at once and would
  // otherwise repeat the same heading ids.
  const id = useId();
  return (
    <div className="space-y-5">
      {capabilityGroups(catalog).map(({ key, label, items }) => (
        <div key={key} role="group" aria-labelledby={`${id}${key}`} className="space-y-2.5">
          <p id={`${id}${key}`} className="text-xs font-semibold text-muted">
            {label}
          </p>
          {items.map(({ value, label: title, help }) => (
            <CheckboxWithNote
              key={value}
              title={title}
              note={help}
              checked={held.includes(value)}
              disabled={disabled}
              onCheckedChange={() => onChange(toggleCapability(catalog, held, value))}
            />
          ))}
        </div>
      ))}
    </div>
  );
}
