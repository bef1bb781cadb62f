import * as v from 'valibot';
import { callAt, endpoint } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { setupRunShape } from './conversation-sandbox-endpoint';
import { ENVIRONMENT_SETUP_WORDS } from './environment-setup-words';
import { type SetupRun, setupRunOf, type ShownSetupRun, shownSetupRun } from './setup-run';

/** The two texts that set up the sandboxes of a Cloud Environment. Only the site knows how long they may be. */
export interface SetupTexts {
  setupScript: string;
  /** One `NAME=value` per line. */
  environmentVariables: string;
}

export interface EnvironmentSetup extends SetupTexts {
  /** The newest run in any of the Environment's conversations. */
  setupRun: SetupRun | null;
}

/** The site sends the address for this request in the Environment's row, and `callAt` uses it instead of the path. */
export const environmentSetupEndpoint = endpoint({
  method: 'GET',
  path: '/settings/api/environments/:id/setup',
  answer: v.object({
    data: v.object({
      setup_script: v.nullish(v.string(), ''),
      environment_variables: v.nullish(v.string(), ''),
      setup_run: v.fallback(v.nullable(setupRunShape), null),
    }),
  }),
});

export async function readEnvironmentSetup(http: HttpClient, address: string): Promise<EnvironmentSetup> {
  const { data } = await callAt(http, environmentSetupEndpoint, address);
  return {
    setupScript: data.setup_script,
    environmentVariables: data.environment_variables,
    setupRun: setupRunOf(data.setup_run),
  };
}

export function shownEnvironmentSetup(read: SetupTexts | undefined, edited: Partial<SetupTexts>): SetupTexts {
  return {
    setupScript: edited.setupScript ?? read?.setupScript ?? '',
    environmentVariables: edited.environmentVariables ?? read?.environmentVariables ?? '',
  };
}

/** The texts to send with a save. A text that was not read yet is left out, so that the site keeps it. */
export function changedEnvironmentSetup(
  read: SetupTexts | undefined,
  edited: Partial<SetupTexts>,
): Partial<SetupTexts> | undefined {
  if (!read) return undefined;
  const changed = Object.entries(edited).filter(([field, text]) => text !== read[field as keyof SetupTexts]);
  return changed.length > 0 ? Object.fromEntries(changed) : undefined;
}

export function shownLastSetupRun(read: EnvironmentSetup | undefined): ShownSetupRun | null {
  const shown = shownSetupRun(read?.setupRun ?? null);
  if (!shown) {
    return read?.setupScript
      ? { status: ENVIRONMENT_SETUP_WORDS.notYetRun, output: null, conversation: null }
      : null;
  }
  const title = read?.setupRun?.conversation?.title;
  return { ...shown, conversation: title ? ENVIRONMENT_SETUP_WORDS.conversation(title) : null };
}
