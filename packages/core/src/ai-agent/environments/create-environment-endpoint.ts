import * as v from 'valibot';
import { endpoint, idAsText, idOrNull } from '../../http/endpoint';
import { CLONE_STATES, CLOUD_STATES } from './environment';

export const ENVIRONMENTS_PATH = '/ai-agent/api/environments';

const text = v.optional(v.string());
const textOrNull = v.nullish(v.string(), null);
const flag = v.nullish(v.boolean(), false);

/** The repository that the new Environment is cloned from, and the person's GitHub account that can read it. */
const gitHubStartEntries = { github_credential_id: text, github_repository: text };

/** The shape of an `Environment` in the site's responses. */
export const environmentShape = v.object({
  id: idAsText,
  kind: v.fallback(v.picklist(['local', 'cloud']), 'local'),
  computer_id: idOrNull,
  path: v.nullish(v.string(), ''),
  name: v.string(),
  allow_writes: flag,
  allow_commands: flag,
  allow_recordings: flag,
  cloud_state: v.fallback(v.nullable(v.picklist(CLOUD_STATES)), null),
  github_credential_id: idOrNull,
  clone_state: v.fallback(v.nullable(v.picklist(CLONE_STATES)), null),
  clone_reason: textOrNull,
  wsl_distribution: textOrNull,
});

/**
 * With a path it is on a computer, otherwise in the cloud. A 422 names the refused fields of the body in its `errors`.
 */
export const createEnvironmentEndpoint = endpoint({
  method: 'POST',
  path: ENVIRONMENTS_PATH,
  body: v.union([
    v.object({
      name: v.string(),
      path: v.string(),
      computer_key: v.string(),
      wsl_distribution: text,
      /** True if the program has just made the folder. Only then may a repository be cloned into it. */
      made_folder: v.optional(v.boolean()),
      ...gitHubStartEntries,
    }),
    v.object({
      name: v.string(),
      setup_script: text,
      environment_variables: text,
      ...gitHubStartEntries,
    }),
  ]),
  whenLost: 'if-missing',
  answer: v.object({ data: environmentShape }),
});
