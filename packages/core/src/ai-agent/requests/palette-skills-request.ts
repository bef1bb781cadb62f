/*
 * Fetches the skills of one Agent through an endpoint whose answer shape turns a null or missing
 * description into an empty string. A failed call is not caught here, so the caller must handle
 * the rejection.
 */
import * as v from 'valibot';
import { call, endpoint, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import type { PaletteSkill } from '../send-box/skill-palette';

export const paletteSkillsEndpoint = endpoint({
  method: 'GET',
  path: '/ai-agent/api/custom-agents/:agentId/palette-skills',
  answer: v.object({
    data: rowsOf(v.object({ key: v.string(), label: v.string(), description: v.nullish(v.string(), '') })),
  }),
});

/** The skills that "/" lists for an Agent. */
export async function fetchPaletteSkills(http: HttpClient, agentId: string): Promise<PaletteSkill[]> {
  return (await call(http, paletteSkillsEndpoint, { params: { agentId } })).data;
}
