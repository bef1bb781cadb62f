/*
 * Joins the hooks of the form into one object. The fields come first, because the GitHub pick and
 * the setup draft depend on the place, and the submit needs all three. The errors are held here,
 * since both the fields and the submit replace them through `showErrors`. A new attempt or a
 * changed place starts again from `NO_ERRORS`.
 */
import { NO_ERRORS } from '@velmora/core/ai-agent/environments/create/environment-create-form';
import type { EnvironmentPlace } from '@velmora/core/ai-agent/environments/create/environment-places';
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { useState } from 'react';
import { useEnvironmentFields } from './use-environment-fields';
import { useEnvironmentGitHubPick } from './use-environment-github-pick';
import { useEnvironmentSetupDraft } from './use-environment-setup-draft';
import { useEnvironmentSubmit } from './use-environment-submit';

export interface EnvironmentCreateOptions {
  places: readonly EnvironmentPlace[];
  onCreated(environment: Environment): void;
  online?: boolean;
}

/** The state of the form for creating an Environment. */
export function useEnvironmentCreate({ places, onCreated, online = true }: EnvironmentCreateOptions) {
  const [errors, showErrors] = useState(NO_ERRORS);
  const fields = useEnvironmentFields(places, showErrors);
  const gitHub = useEnvironmentGitHubPick(fields, online);
  const setup = useEnvironmentSetupDraft(fields.place);
  const create = useEnvironmentSubmit({ fields, gitHub, setup, online, onCreated, showErrors });
  return { fields, gitHub, setup, errors, create };
}
