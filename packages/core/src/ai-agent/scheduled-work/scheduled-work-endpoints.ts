import * as v from 'valibot';
import { clientKeyEntry } from '../../http/client-key';
import { endpoint, orAbsent, rowsOf } from '../../http/endpoint';
import { AI_CONVERSATION_PATH } from '../requests/ai-conversation-path';

const BASE = '/ai-agent/api/scheduled-work';

const textOrNull = v.nullable(v.string());

/** Only the fields that `mode` uses are present. The site refuses a schedule that lacks one of them. */
const scheduleShape = v.object({
  mode: v.string(),
  everyCount: orAbsent(v.number()),
  everyUnit: orAbsent(v.string()),
  atHour: orAbsent(v.number()),
  atMinute: orAbsent(v.number()),
  weekdays: orAbsent(v.array(v.string())),
  cron: orAbsent(v.string()),
});

export const scheduledWorkRowShape = v.object({
  workflow_id: v.string(),
  name: v.string(),
  is_active: v.boolean(),
  /** The schedule in the site's words. */
  schedule: v.string(),
  time_zone: textOrNull,
  next_run_at: textOrNull,
  request: textOrNull,
});

export const ownedScheduledWorkRowShape = v.object({
  ...scheduledWorkRowShape.entries,
  conversation_id: v.string(),
  conversation_title: textOrNull,
  conversation_deleted: v.boolean(),
  /** False once the workflow's structure was changed in the workflow editor. */
  shape_intact: v.boolean(),
  schedule_fields: v.nullable(scheduleShape),
});

export type Schedule = v.InferOutput<typeof scheduleShape>;
export type ScheduledWorkRow = v.InferOutput<typeof scheduledWorkRowShape>;
export type OwnedScheduledWorkRow = v.InferOutput<typeof ownedScheduledWorkRowShape>;

const work = v.object({
  name: v.string(),
  request: v.string(),
  schedule: scheduleShape,
  time_zone: v.string(),
});
const savedRow = v.object({ data: ownedScheduledWorkRowShape });

/** A Scheduled Work is switched and deleted as the workflow that it is: see `workflowEndpoints`. */
export const scheduledWorkEndpoints = {
  ofConversation: endpoint({
    method: 'GET',
    path: `${AI_CONVERSATION_PATH}/scheduled-work`,
    answer: v.object({ data: rowsOf(scheduledWorkRowShape) }),
  }),
  own: endpoint({
    method: 'GET',
    path: BASE,
    answer: v.object({ data: rowsOf(ownedScheduledWorkRowShape) }),
  }),
  /** The conversations that a new work may write into. */
  conversations: endpoint({
    method: 'GET',
    path: `${BASE}/conversations`,
    answer: v.object({ data: rowsOf(v.object({ id: v.string(), title: v.nullish(v.string(), null) })) }),
  }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: v.object({ ...work.entries, conversation_id: v.string(), ...clientKeyEntry }),
    whenLost: 'again',
    answer: savedRow,
  }),
  /** Only the fields that are sent change. */
  save: endpoint({
    method: 'PATCH',
    path: `${BASE}/:workflowId`,
    body: v.partial(work),
    whenLost: 'again',
    answer: savedRow,
  }),
};
