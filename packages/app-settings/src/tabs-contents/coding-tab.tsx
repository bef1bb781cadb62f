/*
 * Shows the field for the branch choice once the coding settings are loaded, and a skeleton or the
 * failure until then. BranchChoiceField is mounted only with a loaded value, so it has no loading
 * case of its own. A picked option goes straight to the hook, without a save button.
 */
import { readOf } from '@velmora/core/async/read';
import {
  BRANCH_CHOICE_LABEL,
  BRANCH_CHOICE_NOTE,
  BRANCH_CHOICE_OPTIONS,
  type BranchChoice,
  CODING_SETTINGS_LOAD_FAILED,
  isBranchChoice,
} from '@velmora/core/settings/coding-settings';
import { useBranchChoice, useCodingSettings } from '@velmora/hooks/settings/use-coding-settings';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { NotRead } from '@velmora/ui/status/not-read';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useId } from 'react';
import { FailureLine } from './failure-line';

export function CodingTab() {
  // The function ignores its arguments, so every failed read gets the same words.
  const read = readOf(useCodingSettings(), () => CODING_SETTINGS_LOAD_FAILED);
  return (
    <div className="max-w-160">
      {read.state === 'loaded' ? (
        <BranchChoiceField saved={read.value.branchChoice} />
      ) : (
        <NotRead read={read} reading={<Skeleton rows={1} />} />
      )}
    </div>
  );
}

function BranchChoiceField({ saved }: { saved: BranchChoice }) {
  const id = useId();
  // The select shows the hook's value and not the saved prop, because the two can differ during a
  // save. It is disabled meanwhile, so a second pick cannot overtake the first.
  const { shown, isSaving, failure, pick } = useBranchChoice(saved);

  return (
    <div className="space-y-2">
      <Label label={BRANCH_CHOICE_LABEL} htmlFor={id} size="base" className="max-w-xs">
        <SelectGroup
          id={id}
          aria-label={BRANCH_CHOICE_LABEL}
          options={BRANCH_CHOICE_OPTIONS}
          value={shown}
          disabled={isSaving}
          onChange={(value) => isBranchChoice(value) && pick(value)}
        />
      </Label>
      <StatusText size="xs">{BRANCH_CHOICE_NOTE}</StatusText>
      <FailureLine words={failure} />
    </div>
  );
}
