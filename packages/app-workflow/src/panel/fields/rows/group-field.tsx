/*
 * Draws the children of a group and merges each edit into the group's one value, which goes to
 * onChange whole. What is shown and what the menu offers are both derived from field, value and
 * the outer values on each render, so adding or removing a child is just another change of value.
 * The only state held here is whether the menu is open.
 */
import { ownValue } from '@velmora/core/value/own-value';
import {
  childPreview,
  groupValues,
  valuesForChild,
  optionsToAdd,
  shownChildren,
  withChild,
  withOption,
  withoutOption,
} from '@velmora/core/workflow/node-form/rows/group-values';
import { cn } from '@velmora/core/look/cn';
import { addToWrite } from '@velmora/hooks/shared/open-to-write';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { useRef, useState } from 'react';
import { FieldLabelsContext, useFieldLabelsIn } from '../field-labels-context';
import type { FieldProps } from '../field-props';
import { FieldRenderer } from '../field-renderer';

const NO_FIELDS: never[] = [];

/** Fields that are saved together in one map. If the group allows it, each of them is added from a menu. */
export function GroupField({ field, value, onChange, values, preview, ...rest }: FieldProps) {
  // An empty addLabel leaves the plus icon alone in the trigger, and 新增 then serves as its label.
  const { fields = NO_FIELDS, label, addable, addLabel = '' } = field;
  const { disabled } = rest;
  const labels = useFieldLabelsIn(fields);
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  // The element that holds the children. The menu rows need it to tell addToWrite where the new
  // field will appear.
  const form = useRef<HTMLDivElement>(null);
  // Children read their values from here through ownValue, while the edits below start from the
  // raw value.
  const own = groupValues(value);
  // Computed once and shared by all children, so they see the same values within a render.
  const down = valuesForChild(field, value, values);
  // An empty list also hides the menu, so a disabled group offers neither adding nor, by the check
  // on the remove button, removing.
  const toAdd = disabled ? [] : optionsToAdd(field, value, values);

  return (
    <FieldLabelsContext value={labels}>
      <div ref={form} className={cn('flex flex-col gap-4', label !== '' && 'border-l border-line pl-3')}>
        {shownChildren(field, value, values).map((child) => (
          <div key={child.key} className="flex items-start gap-1">
            <div className="min-w-0 grow">
              <FieldRenderer
                {...rest}
                field={child}
                value={ownValue(own, child.key)}
                onChange={(next) => onChange(withChild(value, child, next))}
                values={down}
                preview={childPreview(preview, value, child)}
              />
            </div>
            {addable && !disabled && (
              <IconButton
                label={`移除${child.label}`}
                tone="danger"
                className={BESIDE_BOX_CLASS}
                onClick={() => onChange(withoutOption(value, child))}
              >
                <Icon name="x" />
              </IconButton>
            )}
          </div>
        ))}
        {toAdd.length > 0 && (
          <ActionMenu
            open={isMenuOpen}
            onOpenChange={setIsMenuOpen}
            triggerLabel={addLabel || '新增'}
            labelShown={addLabel !== ''}
            triggerClassName="flex w-full cursor-pointer items-center justify-center gap-1.5 rounded-md border border-dashed border-edge px-2.5 py-1 text-xs/5 transition-colors hover:bg-surface-hover"
            trigger={
              <>
                <Icon name="plus" />
                {addLabel}
              </>
            }
            rows={toAdd.map((child) => ({
              key: child.key,
              label: child.label,
              // The ref is read when the row is chosen, by which time the element is mounted. A
              // menu row cannot use its own parent as AddRowButton does, since the fields are not
              // in there.
              run: () => addToWrite(() => onChange(withOption(value, child)), form.current),
            }))}
          />
        )}
      </div>
    </FieldLabelsContext>
  );
}

/** Moves a button below the title line, so that it is aligned with the input beside it. */
export const BESIDE_BOX_CLASS = 'mt-7.25';
