import * as v from 'valibot';
import { endpoint, idAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { AI_CONVERSATION_PATH } from '../requests/ai-conversation-path';

const BASE = '/ai-agent/api/scheduled-work';

const textOrNull = v.nullable(v.string());

/** Only the fields of the chosen `mode` are present. The site refuses a schedule that lacks one of them. */
const scheduleShape = v.object({
  mode: v.string(),
  everyCount: lenientOptional(v.number()),
  everyUnit: lenientOptional(v.string()),
  atHour: lenientOptional(v.number()),
  atMinute: lenientOptional(v.number()),
  weekdays: lenientOptional(v.array(v.string())),
  cron: lenientOptional(v.string()),
});

export const scheduledWorkRowShape = v.object({
  workflow_id: idAsText,
  name: v.string(),
  is_active: v.boolean(),
  /** A description of the schedule, written by the site. */
  schedule: v.string(),
  time_zone: textOrNull,
  next_run_at: textOrNull,
  request: textOrNull,
});

export const ownedScheduledWorkRowShape = v.object({
  ...scheduledWorkRowShape.entries,
  conversation_id: idAsText,
  conversation_title: textOrNull,
  conversation_deleted: v.boolean(),
  /** False if the workflow's structure was changed in the workflow editor. */
  shape_intact: v.boolean(),
  schedule_fields: v.nullable(scheduleShape),
});

export type Schedule = v.InferOutput<typeof scheduleShape>;
export type ScheduledWorkRow = v.InferOutput<typeof scheduledWorkRowShape>;
export type OwnedScheduledWorkRow = v.InferOutput<typeof ownedScheduledWorkRowShape>;

const workShape = v.object({
  name: v.string(),
  request: v.string(),
  schedule: scheduleShape,
  time_zone: v.string(),
});
const savedRowShape = v.object({ data: ownedScheduledWorkRowShape });

/** Scheduled work is a workflow, so it is switched on and off and deleted with `workflowEndpoints`. */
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
  /** The conversations into which new scheduled work may write. */
  conversations: endpoint({
    method: 'GET',
    path: `${BASE}/conversations`,
    answer: v.object({ data: rowsOf(v.object({ id: idAsText, title: v.nullish(v.string(), null) })) }),
  }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: v.object({ ...workShape.entries, conversation_id: v.string() }),
    whenLost: 'if-missing',
    answer: savedRowShape,
  }),
  /** Changes only the fields that are sent. */
  save: endpoint({
    method: 'PATCH',
    path: `${BASE}/:workflowId`,
    body: v.partial(workShape),
    whenLost: 'again',
    answer: savedRowShape,
  }),
};
