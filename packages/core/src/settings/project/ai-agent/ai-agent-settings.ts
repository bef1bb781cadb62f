import * as v from 'valibot';
import { call, endpoint } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';

const words = { project_instructions: v.string(), project_instructions_enabled: v.boolean() };
const settings = v.object({ ...words, can_edit: v.fallback(v.boolean(), false), max_length: v.number() });
const path = '/project/:project/api/ai-agent-settings';

export type AiAgentProjectSettings = v.InferOutput<typeof settings>;

export const aiAgentSettingsEndpoints = {
  read: endpoint({ method: 'GET', path, answer: settings }),
  /** Fields that are left out keep their value. */
  save: endpoint({
    method: 'PATCH',
    path,
    body: v.partial(v.object(words)),
    whenLost: 'again',
    answer: settings,
  }),
};

type Http = Pick<HttpClient, 'json'>;

export const readAiAgentProjectSettings = (http: Http, project: string): Promise<AiAgentProjectSettings> =>
  call(http, aiAgentSettingsEndpoints.read, { params: { project } });

export const updateAiAgentProjectSettings = (
  http: Http,
  project: string,
  payload: v.InferInput<typeof aiAgentSettingsEndpoints.save.body>,
): Promise<AiAgentProjectSettings> =>
  call(http, aiAgentSettingsEndpoints.save, { params: { project }, body: payload });
