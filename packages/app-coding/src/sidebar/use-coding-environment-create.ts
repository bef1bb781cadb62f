import { useEnvironmentPlaces } from '@velmora/app-shared/environments/use-environment-places';
import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { codingDraftPath } from '@velmora/core/coding/coding-address';
import { useState } from 'react';

export interface CodingEnvironmentCreate {
  /** Whether this client can create an Environment at all. */
  offered: boolean;
  isOpen: boolean;
  /** The Environments created during this visit. With them, a draft can open before their rows are synced. */
  made: readonly Environment[];
  open(): void;
  close(): void;
  created(environment: Environment): void;
}

export function useCodingEnvironmentCreate(): CodingEnvironmentCreate {
  const offered = useEnvironmentPlaces().length > 0;
  const writer = useAddressWriter();
  const [isOpen, setOpen] = useState(false);
  const [made, setMade] = useState<readonly Environment[]>([]);

  function created(environment: Environment): void {
    setOpen(false);
    setMade((before) => [...before.filter(({ id }) => id !== environment.id), environment]);
    writer.write(codingDraftPath(environment.id), { replace: false });
  }

  return { offered, isOpen, made, open: () => setOpen(true), close: () => setOpen(false), created };
}
