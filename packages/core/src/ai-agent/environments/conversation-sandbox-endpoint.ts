import * as v from 'valibot';
import { endpoint } from '../../http/endpoint';

const textOrNull = v.nullish(v.string(), null);

/** One run of an Environment's Setup Script. */
export const setupRunShape = v.object({
  state: v.string(),
  label: textOrNull,
  reason: textOrNull,
  exit_code: v.nullish(v.number(), null),
  output: textOrNull,
  started_at: textOrNull,
  ended_at: textOrNull,
  conversation: v.optional(v.unknown()),
});

/** The site returns what it has stored, and does not wake the sandbox. */
export const conversationSandboxEndpoint = endpoint({
  method: 'GET',
  path: '/ai-agent/api/conversations/:conversationId/sandbox',
  answer: v.object({
    data: v.object({
      state: textOrNull,
      words: textOrNull,
      setup_run: v.fallback(v.nullable(setupRunShape), null),
      read_at: textOrNull,
    }),
  }),
});
