/*
 * Draws the payment choice held by the caller as a labelled select, with a way to reload the keys
 * below it if they could not be read. It keeps no choice of its own: changes go out through pick
 * and come back as keyId.
 */
import { POINTS_PICK } from '@velmora/core/credentials/points-pick';
import { KEY_LABEL, KEYS_RELOAD, paymentKeyChoices } from '@velmora/core/media-editor/payment-key-choices';
import { rowsOf } from '@velmora/core/async/read';
import type { PaymentKey } from '@velmora/hooks/media-editor/make/use-payment-key';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useId } from 'react';

/** Chooses how the card's requests are paid for: with points, or with one of the person's keys. */
export function PaymentKeySelect({ keys, disabled }: { keys: PaymentKey; disabled: boolean }) {
  const id = useId();
  // A null keyId is shown as the points option. The select is locked while isWaiting is true, even
  // if the card itself is not disabled.
  const { choices, keyId, isWaiting, pick } = keys;
  return (
    <Label data-test="make-time-key" label={KEY_LABEL} htmlFor={id} size="xs">
      <SelectGroup
        id={id}
        value={keyId ?? POINTS_PICK}
        options={paymentKeyChoices(rowsOf(choices), isWaiting)}
        disabled={disabled || isWaiting}
        onChange={(value) => pick(value === null ? null : String(value))}
      />
      <ReadFailed read={choices} againWords={KEYS_RELOAD} size="xs" data-test="make-time-key-failed" />
    </Label>
  );
}
