/*
 * Lets a person list, create and change their own scheduled work, and starts the agent orders and
 * timers behind it. Each piece of work is stored in two tables under one id: the workflow has the
 * name and the graph, and the `scheduledWork` row has the request, the schedule and the
 * conversation. A save therefore has to patch both and then plan the next run if the timing was
 * touched.
 */
import { randomUUID } from 'node:crypto';
import { scheduledWorkEndpoints as endpoints } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { defineFeature, type SiteTables } from '../../kit/feature';
import { found, invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { ownConversation } from '../ai-agent/conversations/records';
import { scheduledWorkOrders } from './orders';
import { runScheduledWork } from './run-scheduled-work';
import {
  createScheduledWork,
  planNextRun,
  requireValid,
  type ScheduledWork,
  scheduledWorkRowsOf,
  writableConversations,
} from './scheduled-work';

declare module '../../kit/feature' {
  interface SiteRows {
    scheduledWork: ScheduledWork;
  }
}

const scheduledWorkRoutes = [
  serve(endpoints.own, ({ person }, { tables }) => ({ data: scheduledWorkRowsOf(tables, person.id) })),

  serve(endpoints.ofConversation, ({ person, params }, { tables }) => {
    const { id } = ownConversation(tables, person.id, params.conversationId);
    return { data: scheduledWorkRowsOf(tables, person.id).filter((row) => row.conversation_id === id) };
  }),

  serve(endpoints.conversations, ({ person }, { tables }) => ({
    data: writableConversations(tables, person.id).map(({ id, title }) => ({ id, title })),
  })),

  serve(endpoints.create, ({ person, body }, site) => {
    const { name, request, schedule, time_zone, conversation_id: conversationId } = body;
    // Checked against the same list that the `conversations` route offers, before anything is
    // created.
    if (!writableConversations(site.tables, person.id).some(({ id }) => id === conversationId))
      return invalid({ conversation_id: ['請選擇要寫入的對話。'] });
    const timeZone = time_zone.trim() || null;
    const work = { name, request, schedule, timeZone, conversationId };
    const id = createScheduledWork(site, person.id, work);
    return { data: ownRow(site.tables, person.id, id) };
  }),

  serve(endpoints.save, ({ person, params, body }, site) => {
    const { tables } = site;
    const { workflow_id: id, name: savedName } = ownRow(tables, person.id, params.workflowId);
    const saved = tables.scheduledWork.get(id)!;
    // A field that was not sent falls back to the saved value, so the checks below see complete
    // settings.
    const { name = savedName, request = saved.request, schedule = saved.schedule, time_zone } = body;
    // Sending a field is enough, even with the value it already had.
    const movesRuns = body.schedule !== undefined || time_zone !== undefined;
    // Once the graph has been reshaped, these settings no longer describe it, so only a change of
    // name gets through.
    if (!saved.isShapeIntact && (movesRuns || body.request !== undefined))
      return refusal(422, '這個排程工作的結構已在「工作流」改過，請到「工作流」修改排程與要求。');

    // A missing `time_zone` keeps the saved one, and a blank one clears it to null.
    const work = {
      request,
      schedule,
      timeZone: time_zone === undefined ? saved.timeZone : time_zone.trim() || null,
    };
    // Has to come before both patches, so that invalid settings change neither table.
    requireValid(name, work);
    // Without a stored graph, the workflow shows one that is made from the new settings.
    tables.workflows.patch(id, {
      name: name.trim(),
      ...(saved.isShapeIntact && { graph: undefined, graphVersion: randomUUID() }),
    });
    tables.scheduledWork.patch(id, work);
    // Planning gets only the id, so the new settings must be stored by now. A change of name or
    // request alone keeps the planned time.
    if (movesRuns) planNextRun(site, id);
    return { data: ownRow(tables, person.id, id) };
  }),
];

/**
 * Searches only the person's own rows, so somebody else's work is answered exactly like an id that
 * does not exist.
 */
const ownRow = (tables: SiteTables, personId: string, id: string) =>
  found(
    scheduledWorkRowsOf(tables, personId).find((row) => row.workflow_id === id),
    '找不到這個排程工作。',
  );

export default defineFeature({
  routes: scheduledWorkRoutes,
  start(site) {
    // The orders are registered before the timers start, because overdue work is handed to the
    // agent at once and its request may be one of these orders.
    for (const order of scheduledWorkOrders) site.services.agent.addOrder(order);
    runScheduledWork(site);
  },
});
