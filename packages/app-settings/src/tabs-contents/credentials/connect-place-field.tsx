import type { CredentialConnectTo } from '@velmora/core/credentials/credential-requests';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useId, useState } from 'react';

const CONNECT_PLACE_LABEL = '連結到';

/** The place for a connected page or account. It is undefined until one is chosen. */
export function useConnectPlace({ places, start }: CredentialConnectTo) {
  const [value, setValue] = useState(start);
  return { place: places.find((each) => each.value === value), setValue };
}

export interface ConnectPlaceFieldProps {
  places: CredentialConnectTo['places'];
  place: CredentialConnectTo['places'][number] | undefined;
  onPick(value: string): void;
}

/** If there is only one place, it is shown as text. */
export function ConnectPlaceField({ places, place, onPick }: ConnectPlaceFieldProps) {
  const id = useId();
  if (places.length < 2)
    return (
      <Label label={CONNECT_PLACE_LABEL}>
        <p>{place?.label}</p>
      </Label>
    );
  return (
    <Label label={CONNECT_PLACE_LABEL} htmlFor={id}>
      <SelectGroup
        id={id}
        aria-label={CONNECT_PLACE_LABEL}
        value={place?.value ?? null}
        options={places.map(({ value, label }) => ({ value, label }))}
        onChange={(value) => value !== null && onPick(String(value))}
      />
    </Label>
  );
}
