/*
 * Lets a person choose whether points or one of their own keys pay for a make. The choice is held
 * by the caller: pickedId comes in, is turned into an option value for the select, and each change
 * goes back out through onPick. Points have an option value of their own, POINTS_PICK, while
 * callers see them as null, so the two are translated in both directions here.
 */
import { POINTS_PICK } from '@velmora/core/credentials/points-pick';
import type { UsableCredential } from '@velmora/core/media-editor/make-time-key';
import {
  KEY_LABEL,
  KEYS_FAILED,
  KEYS_RELOAD,
  makeTimeKeyChoices,
} from '@velmora/core/media-editor/make-time-key-choices';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { useId } from 'react';

export interface MakeTimeKeySelectProps {
  choices: readonly UsableCredential[];
  /** Null while the make is paid in points. */
  pickedId: string | null;
  /**
   * While true, the select shows points whatever pickedId says, and it is disabled, so nothing can
   * be picked before the keys are there.
   */
  loading: boolean;
  /**
   * Adds a warning with a reload link under the select, which itself stays usable.
   */
  failed: boolean;
  disabled?: boolean;
  /**
   * Gets null for points, never POINTS_PICK itself.
   */
  onPick(keyId: string | null): void;
  onReload(): void;
  className?: string;
}

/** What pays for the makes of a card: points, or a key of the person's. */
export function MakeTimeKeySelect({
  choices,
  pickedId,
  loading,
  failed,
  disabled = false,
  onPick,
  onReload,
  className,
}: MakeTimeKeySelectProps) {
  const id = useId();
  return (
    <Label data-test="make-time-key" label={KEY_LABEL} htmlFor={id} size="xs" className={className}>
      <SelectGroup
        id={id}
        value={loading ? POINTS_PICK : (pickedId ?? POINTS_PICK)}
        options={makeTimeKeyChoices(choices, loading)}
        disabled={disabled || loading}
        onChange={(value) => onPick(value === POINTS_PICK || value === null ? null : String(value))}
      />
      {failed && (
        <StatusText data-test="make-time-key-failed" tone="warning" size="xs">
          {KEYS_FAILED}
          <Button variant="link" className="py-0 text-xs" onClick={onReload}>
            {KEYS_RELOAD}
          </Button>
        </StatusText>
      )}
    </Label>
  );
}
