/*
 * Reads and saves the instructions that a project gives its AI agents, together with the switch
 * that enables them. The site's answer adds the person's right to edit and the length limit, which
 * are read but not sent back. A save reads the newest settings first and lays the change over
 * them.
 */
import * as v from 'valibot';
import { call, endpoint } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';

const instructionsShape = v.object({
  project_instructions: v.string(),
  project_instructions_enabled: v.boolean(),
});
/**
 * Without a valid can_edit the person may not edit. The limit has no fallback, so an answer
 * without max_length is rejected.
 */
const settingsShape = v.object({
  ...instructionsShape.entries,
  can_edit: v.fallback(v.boolean(), false),
  max_length: v.number(),
});
const path = '/project/:project/api/ai-agent-settings';

export type AiAgentProjectSettings = v.InferOutput<typeof settingsShape>;

export const aiAgentSettingsEndpoints = {
  read: endpoint({ method: 'GET', path, answer: settingsShape }),
  save: endpoint({
    method: 'PATCH',
    path,
    body: instructionsShape,
    whenLost: 'again',
    answer: settingsShape,
  }),
};

type Http = Pick<HttpClient, 'json'>;

export const readAiAgentProjectSettings = (http: Http, project: string): Promise<AiAgentProjectSettings> =>
  call(http, aiAgentSettingsEndpoints.read, { params: { project } });

export function updateAiAgentProjectSettings(
  http: Http,
  project: string,
  change: Partial<v.InferInput<typeof instructionsShape>>,
): Promise<AiAgentProjectSettings> {
  // Passed as a function so that the read belongs to the save itself. The request needs both
  // fields while the change may hold just one: {project_instructions_enabled: false} is sent with
  // the text just read, not with an older text from the form.
  const body = async () => {
    const newest = await readAiAgentProjectSettings(http, project);
    const { project_instructions, project_instructions_enabled } = newest;
    // The change is spread last so that it wins over the values just read.
    return { project_instructions, project_instructions_enabled, ...change };
  };
  return call(http, aiAgentSettingsEndpoints.save, { params: { project }, body });
}
