/*
 * Shows a searchable list of employees with checkboxes and reports the selection as a whole id
 * list. The search box writes the typed text to the picker store, and the list draws what that
 * store has found. The selected ids belong to the parent; the search box passes them on to the
 * store after they change. Admins are marked, and a ticked admin cannot be unticked.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { withParticipantToggled } from '@velmora/core/conversation/channel-editing';
import type { Employee } from '@velmora/core/conversation/conversation';
import { noneWords, READING, rowsOf } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { ParticipantPicker } from '@velmora/hooks/conversation/pickers/participant-picker';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useEffect } from 'react';
import { useStore } from 'zustand';

export interface ParticipantSelectorProps {
  /**
   * One store feeds both the search box and the list, so both must be given the same picker.
   */
  picker: ParticipantPicker;
  label: string;
  /** The ids of the selected people. */
  value: readonly string[];
  /**
   * Gets the complete new selection, not the one id that was toggled.
   */
  onChange: (ids: string[]) => void;
  /** These people are marked, and cannot be removed. */
  adminIds?: readonly string[];
}

export function ParticipantSelector({
  picker,
  label,
  value,
  onChange,
  adminIds = [],
}: ParticipantSelectorProps) {
  // While loading, the rows give way to the reading line, even if earlier results exist. READING
  // is one shared constant, so the selector returns the same value each time and store changes
  // during loading cause no extra render here.
  const read = useStore(picker, ({ found, loading }) => (loading ? READING : found));
  const employees = rowsOf(read);
  // Looks at found and not at read, so the hint does not depend on the loading state. As a
  // boolean, it causes a render only when it flips.
  const hasFound = useStore(picker, ({ found }) => rowsOf(found).length > 0);

  return (
    <Label label={label} role="group" aria-label={label}>
      <EmployeeSearchBox picker={picker} selectedIds={value} />
      {/* The height is fixed, because the centred dialog would otherwise move the search input while the person
          types. */}
      <div className="h-48 overflow-y-auto rounded-md border border-line p-1">
        {employees.map((employee) => (
          <EmployeeListItem
            key={employee.id}
            employee={employee}
            selected={value.includes(employee.id)}
            isAdmin={adminIds.includes(employee.id)}
            onToggle={(id) => onChange(withParticipantToggled(value, id, adminIds))}
          />
        ))}
        {employees.length === 0 && (
          <div className="flex h-full items-center justify-center">
            <ReadLine read={read} none={noneWords('沒有找到員工')} reading="載入中..." centered />
          </div>
        )}
      </div>
      <StatusText size="xs" className="min-h-4">
        {hasFound && '顯示前 30 筆結果，可使用搜尋功能找到更多'}
      </StatusText>
    </Label>
  );
}

/** Only this component reads the typed text, so that a keystroke does not render the list again. */
function EmployeeSearchBox({
  picker,
  selectedIds,
}: {
  picker: ParticipantPicker;
  selectedIds: readonly string[];
}) {
  const query = useStore(picker, (state) => state.query);
  // Tells the store about the selection after the render, and again whenever the picker or the
  // list of ids is a different object. The return value of keepSelected becomes that of the
  // effect, so it must be nothing or a cleanup function.
  useEffect(() => picker.getState().keepSelected(selectedIds), [picker, selectedIds]);

  return (
    <div className="relative flex items-center">
      <TextInput
        aria-label="搜尋員工"
        enterKeyHint="search"
        placeholder="搜尋員工姓名或 Email..."
        className="pr-8"
        value={query}
        onChange={(words) => picker.getState().setQuery(String(words))}
      />
      <ConversationIcon name="search" className="pointer-events-none absolute right-2.5 text-muted" />
    </div>
  );
}

interface EmployeeListItemProps {
  employee: Employee;
  selected: boolean;
  isAdmin: boolean;
  onToggle: (id: string) => void;
}

/**
 * The row is locked only when the person is both admin and selected: an admin who is not selected
 * can still be ticked, but not unticked afterwards. The new checked state is ignored, because the
 * parent works out the toggle from the id.
 */
function EmployeeListItem({ employee, selected, isAdmin, onToggle }: EmployeeListItemProps) {
  return (
    <CheckRow checked={selected} disabled={isAdmin && selected} onCheckedChange={() => onToggle(employee.id)}>
      <span className="flex items-baseline gap-1.5">
        <span className="truncate">{toVisibleText(employee.name)}</span>
        {isAdmin && <span className="shrink-0 text-xs text-warning-ink">(管理員)</span>}
      </span>
      <span className="block truncate text-xs text-muted">{toVisibleText(employee.email)}</span>
    </CheckRow>
  );
}
