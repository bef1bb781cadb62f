import type { EnvironmentPlace } from '@velmora/core/ai-agent/environments/create/environment-places';
import type { SetupTexts } from '@velmora/core/ai-agent/environments/environment-setup';
import { useState } from 'react';

export interface EnvironmentSetupDraft {
  value: SetupTexts;
  change(field: keyof SetupTexts, text: string): void;
  inTheCloud: boolean;
}

/**
 * The texts are kept while another place is picked, so that they are still there when the person returns to the cloud.
 */
export function useEnvironmentSetupDraft(place: EnvironmentPlace | null): EnvironmentSetupDraft {
  const [value, setValue] = useState<SetupTexts>({ setupScript: '', environmentVariables: '' });
  return {
    value,
    change: (field, text) => setValue((texts) => ({ ...texts, [field]: text })),
    inTheCloud: place === 'cloud',
  };
}
