import { changesOverNewest } from '../../form/changes-over-newest';
import { mergedList } from '../../form/merged-list';
import { type AnswerOf, call } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { failureOf, siteMessageOf } from '../../http/request-failures';
import { type OwnedScheduledWorkRow, scheduledWorkEndpoints } from './scheduled-work-endpoints';
import {
  scheduledWorkChangeOf,
  type ScheduledWorkDraft,
  scheduledWorkFormOf,
  type ScheduledWorkFormValues,
  scheduleOf,
} from './scheduled-work-form';
import { isSameText } from '../../text/same-text';

export type ScheduledWorkConversation = AnswerOf<typeof scheduledWorkEndpoints.conversations>['data'][number];

export type SavedOrRefused =
  | { kind: 'saved'; row: OwnedScheduledWorkRow }
  | { kind: 'refused'; sentence: string };

export async function readOwnScheduledWork(http: HttpClient): Promise<OwnedScheduledWorkRow[]> {
  return (await call(http, scheduledWorkEndpoints.own)).data;
}

export async function readScheduledWorkConversations(http: HttpClient): Promise<ScheduledWorkConversation[]> {
  return (await call(http, scheduledWorkEndpoints.conversations)).data;
}

export function createOwnScheduledWork(
  http: HttpClient,
  body: ScheduledWorkDraft & { conversation_id: string },
): Promise<SavedOrRefused> {
  return savedOrRefused(async () => {
    const look = lookInList(scheduledWorkEndpoints.create, {
      read: async () => (await readOwnScheduledWork(http)).map((work) => ({ ...work, id: work.workflow_id })),
      isSent: (work) => isSameText(work.name, body.name) && work.conversation_id === body.conversation_id,
      answerOf: (data) => ({ data }),
    });
    return call(http, scheduledWorkEndpoints.create, { body, look });
  });
}

/** The two fields of each pair are one value to the person: 20 分鐘, or 09:45. */
const PAIRS = [
  ['everyCount', 'everyUnit'],
  ['atHour', 'atMinute'],
] as const;

/** `row` is the work with which the form was filled. */
export function saveOwnScheduledWork(
  http: HttpClient,
  row: OwnedScheduledWorkRow,
  form: ScheduledWorkFormValues,
): Promise<SavedOrRefused> {
  const { workflow_id: workflowId } = row;
  const change = scheduledWorkChangeOf(row, form);
  const before = scheduledWorkFormOf(row);
  // A schedule is sent whole, so it would undo what another window has changed in it.
  const withNewestSchedule = changesOverNewest({
    before,
    changed: form,
    read: async () => {
      const rows = await readOwnScheduledWork(http);
      return scheduledWorkFormOf(rows.find((work) => work.workflow_id === workflowId) ?? row);
    },
    merges: {
      weekdays(states) {
        const merged = mergedList(states, String);
        // If two windows have removed different weekdays, none may be left. Those of this form are saved then.
        return merged.length > 0 ? merged : states.changed;
      },
    },
    bodyOf(changes, newest) {
      const pairs = PAIRS.filter((pair) => pair.some((key) => key in changes)).flat();
      const own = Object.fromEntries(pairs.map((key) => [key, form[key]]));
      // If another window has changed the mode, its fields do not fit those of this form.
      const isOther = newest.mode !== before.mode;
      return { ...change, schedule: scheduleOf(isOther ? form : { ...newest, ...changes, ...own }) };
    },
  });
  const body = change.schedule ? withNewestSchedule : change;
  return savedOrRefused(() => call(http, scheduledWorkEndpoints.save, { params: { workflowId }, body }));
}

/** Only a 422 with a sentence is a refusal. Every other failure rejects. */
async function savedOrRefused(send: () => Promise<{ data: OwnedScheduledWorkRow }>): Promise<SavedOrRefused> {
  try {
    return { kind: 'saved', row: (await send()).data };
  } catch (error) {
    const sentence = failureOf(error)?.status === 422 && siteMessageOf(error);
    if (!sentence) throw error;
    return { kind: 'refused', sentence };
  }
}
