import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';

/** The skills that one Agent offers when the person types "/". */
export const paletteSkillsEndpoint = endpoint({
  method: 'GET',
  path: '/ai-agent/api/custom-agents/:agentId/palette-skills',
  answer: v.object({
    data: rowsOf(v.object({ key: v.string(), label: v.string(), description: v.nullish(v.string(), '') })),
  }),
});
