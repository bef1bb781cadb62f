import { type AnswerOf, call } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { siteSentenceOf } from '../../http/request-outcome';
import { type OwnedScheduledWorkRow, scheduledWorkEndpoints } from './scheduled-work-endpoints';
import type { ScheduledWorkDraft } from './scheduled-work-form';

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
      isSent: (work) => work.name === body.name && work.conversation_id === body.conversation_id,
      answerOf: (data) => ({ data }),
    });
    return call(http, scheduledWorkEndpoints.create, { body, look });
  });
}

export function saveOwnScheduledWork(
  http: HttpClient,
  workflowId: string,
  change: Partial<ScheduledWorkDraft>,
): Promise<SavedOrRefused> {
  return savedOrRefused(() =>
    call(http, scheduledWorkEndpoints.save, { params: { workflowId }, body: change }),
  );
}

/** Only a 422 with a sentence is a refusal. Every other failure rejects. */
async function savedOrRefused(send: () => Promise<{ data: OwnedScheduledWorkRow }>): Promise<SavedOrRefused> {
  try {
    return { kind: 'saved', row: (await send()).data };
  } catch (error) {
    const sentence = failureOf(error)?.status === 422 ? siteSentenceOf(error) : null;
    if (sentence === null) throw error;
    return { kind: 'refused', sentence };
  }
}
