/*
 * Serves the requests on chats: opening, editing, starring, archiving and marking them read, and
 * looking up the people and workflows that can join. A handler that gets a conversation id first
 * goes through joinedConversation, which ends the request for somebody who is not in the chat, and
 * group edits also pass administeredGroup. Stars, archive marks and read times lie on the person's
 * own participant row, so patchOwnParticipant changes them without touching anybody else's.
 * Helpers throw their refusals, which ends the request from inside a nested call, while handlers
 * return theirs.
 */
import { isConversationAdmin } from '@velmora/core/conversation/participants';
import { conversationEndpoints as endpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { PRIVATE_PLACE_LABEL } from '@velmora/core/sharing/place-groups';
import type { SiteTables } from '../../kit/feature';
import { invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { workflowRights } from '../workflow/workflow-kind';
import { employeeRecord, hasName, isEmployee, peopleNamed } from './employees';
import {
  addPerson,
  addWorkflow,
  joinedConversation,
  ownParticipant,
  participantsOf,
  WORKFLOW_TYPE,
} from './participants';
import { conversationRecord } from './records';
import type { ParticipantRow } from './rows';

const MOST_EMPLOYEES = 30;
const MOST_TITLE_LENGTH = 255;

export const conversationRoutes = [
  serve(endpoints.read, ({ person, params }, { tables }) => {
    const { id } = joinedConversation(tables, person.id, params.conversationId);
    return { data: conversationRecord(tables, id, person.id) };
  }),

  serve(endpoints.create, ({ person, body }, site) => {
    const { tables } = site;
    // The person may name themselves without effect: their id is dropped here, so the count below
    // covers only the others.
    const others = peopleNamed(tables, body.participant_ids, 'participant_ids').filter(
      ({ id }) => id !== person.id,
    );
    // Without an explicit flag the number of others decides: one makes a one-on-one, while none or
    // two and more make a group. A group with a single other person needs is_group set to true.
    const isGroup = body.is_group ?? others.length !== 1;
    if (!isGroup && others.length !== 1) return invalid({ participant_ids: ['一對一的對話只能選一個人。'] });

    // Two people share one one-on-one, so a second attempt reopens it instead of adding another.
    // It leaves the archive of the person who asked, but the other person's archive mark stays as
    // it was.
    const existing = !isGroup && oneOnOneBetween(tables, person.id, others[0]!.id);
    if (existing) {
      patchOwnParticipant(site, person.id, existing.id, () => ({ is_archived: 0 }));
      return { data: conversationRecord(tables, existing.id, person.id) };
    }

    const time = site.time();
    const title = isGroup ? titleOf(body.title) : null;
    const { id } = tables.chat_conversations.add({
      type: 'internal',
      title,
      creator_id: person.id,
      is_group: Number(isGroup),
      created_at: time,
      updated_at: time,
    });
    addPerson(site, id, person, 'admin');
    for (const other of others) addPerson(site, id, other);
    return Response.json({ data: conversationRecord(tables, id, person.id) }, { status: 201 });
  }),

  serve(endpoints.update, ({ person, params, body }, site) => {
    const { tables } = site;
    const { id } = administeredGroup(tables, person.id, params.conversationId);
    if (body.admin_ids.length === 0) return invalid({ admin_ids: ['頻道至少要有一位管理員。'] });
    const title = titleOf(body.title);
    // Admins are merged into the people, so an id that stands only in admin_ids still becomes a
    // participant. An id in both lists counts once.
    const people = peopleNamed(tables, [...body.participant_ids, ...body.admin_ids], 'participant_ids');
    // Everything is checked before the first write, so that a refused save changes nothing.
    const newWorkflows = workflowsToAdd(site, person.id, id, body.workflow_ids ?? []);

    // Only participants of the person type are removed here, which keeps the workflows in the
    // group whatever the list of people says.
    removeOtherParticipants(
      tables,
      id,
      USER_PARTICIPANT_TYPE,
      people.map((each) => each.id),
    );
    for (const member of people) {
      const role = body.admin_ids.includes(member.id) ? 'admin' : 'member';
      // The role is patched onto the row that addPerson returns, so it is set for those who stay
      // as well as for newcomers. With participants lin and wu and admin wu, lin ends as member
      // and wu as admin.
      tables.chat_conversation_participants.patch(addPerson(site, id, member).id, { role });
    }
    // A missing list leaves the workflows alone, while an empty one removes them all.
    if (body.workflow_ids) removeOtherParticipants(tables, id, WORKFLOW_TYPE, body.workflow_ids);
    for (const workflow of newWorkflows) addWorkflow(site, id, workflow);
    tables.chat_conversations.patch(id, { title, updated_at: site.time() });
    return { data: conversationRecord(tables, id, person.id) };
  }),

  serve(endpoints.toggleStar, ({ person, params }, site) => {
    const own = patchOwnParticipant(site, person.id, params.conversationId, (was) => ({
      is_starred: Number(!was.is_starred),
    }));
    return { is_starred: Boolean(own.is_starred) };
  }),

  serve(endpoints.toggleArchive, ({ person, params }, site) => {
    const own = patchOwnParticipant(site, person.id, params.conversationId, (was) => ({
      is_archived: Number(!was.is_archived),
    }));
    return { is_archived: Boolean(own.is_archived) };
  }),

  serve(endpoints.markRead, ({ person, params }, site) => {
    patchOwnParticipant(site, person.id, params.conversationId, () => ({ last_read_at: site.time() }));
  }),

  serve(
    endpoints.employees,
    ({ person, query: { search = '', include_ids: includeIds = [] } }, { tables }) => {
      // Included people skip the search and the signup check, so those already picked stay in the
      // list whatever is typed.
      const included = tables.people.all().filter(({ id }) => includeIds.includes(id));
      const matching = tables.people
        .all()
        .filter((other) => other.id !== person.id && !included.includes(other) && isEmployee(other))
        .filter((other) => hasName(other, search) || other.email.includes(search.trim().toLowerCase()));
      // The limit grows with the included people, so that none of them is cut off. With 2
      // included, up to 28 matches follow; with 35 included, all 35 are returned and no matches.
      return {
        data: [...included, ...matching]
          .slice(0, Math.max(MOST_EMPLOYEES, included.length))
          .map(employeeRecord),
      };
    },
  ),

  serve(endpoints.workflowCandidates, ({ person, params, query }, site) => {
    const { tables } = site;
    const { id } = administeredGroup(tables, person.id, params.conversationId);
    // A workflow without a known project counts as private, and one whose row is gone gets an
    // empty place.
    const placeOf = (workflowId: string) => {
      const workflow = tables.workflows.get(workflowId);
      return workflow ? (tables.projects.get(workflow.projectId ?? '')?.name ?? PRIVATE_PLACE_LABEL) : '';
    };
    // The search narrows only the candidates. Members are listed in full, also those that this
    // person may not view.
    return {
      data: viewableWorkflows(site, person.id)
        .filter((workflow) => hasName(workflow, query.search ?? ''))
        .map((workflow) => ({ id: workflow.id, name: workflow.name, place: placeOf(workflow.id) })),
      members: workflowMembers(tables, id).map(({ participant_id: workflowId, participant_name: name }) => ({
        id: workflowId!,
        name: name ?? '',
        place: placeOf(workflowId!),
      })),
    };
  }),
];

/**
 * Trims the title and turns a blank one into null. The length is checked after trimming, so spaces
 * at the ends do not count towards the limit.
 */
function titleOf(given: string | null | undefined): string | null {
  const title = given?.trim() ?? '';
  if (title.length > MOST_TITLE_LENGTH)
    throw invalid({ title: [`頻道名稱最多 ${MOST_TITLE_LENGTH} 個字。`] });
  return title || null;
}

/**
 * Finds an undeleted internal chat, not a group, in which each of the given people has a
 * participant row.
 */
function oneOnOneBetween(tables: SiteTables, ...personIds: string[]) {
  return tables.chat_conversations
    .where({ type: 'internal' })
    .find(
      (chat) =>
        !chat.is_group && !chat.deleted_at && personIds.every((id) => ownParticipant(tables, id, chat.id)),
    );
}

/**
 * Ends the request with a 403 for a one-on-one, and for a member of the group who is not an admin.
 */
function administeredGroup(tables: SiteTables, personId: string, conversationId: string) {
  const group = joinedConversation(tables, personId, conversationId);
  if (!group.is_group || !isConversationAdmin(conversationRecord(tables, group.id, personId), personId)) {
    throw refusal(403, '只有頻道管理員可以編輯頻道。');
  }
  return group;
}

/**
 * Hands the current row to changeOf, so that a toggle can work from the stored value. Returns the
 * row as written, from which the routes read the new mark.
 */
function patchOwnParticipant(
  site: Site,
  personId: string,
  conversationId: string,
  changeOf: (was: ParticipantRow) => Partial<ParticipantRow>,
): ParticipantRow {
  const { id } = joinedConversation(site.tables, personId, conversationId);
  // joinedConversation has already refused anybody who is not in the chat, which is why a row is
  // expected here.
  const own = ownParticipant(site.tables, personId, id)!;
  return site.tables.chat_conversation_participants.put({
    ...own,
    ...changeOf(own),
    updated_at: site.time(),
  });
}

function removeOtherParticipants(
  tables: SiteTables,
  conversationId: string,
  type: string,
  keptIds: string[],
): void {
  // Ids of people and of workflows share one column, so the type must match before an id is
  // compared with the kept ones.
  for (const { id, participant_type, participant_id } of participantsOf(tables, conversationId)) {
    if (participant_type === type && !keptIds.includes(participant_id ?? '')) {
      tables.chat_conversation_participants.remove(id);
    }
  }
}

const workflowMembers = (tables: SiteTables, conversationId: string) =>
  participantsOf(tables, conversationId).filter((each) => each.participant_type === WORKFLOW_TYPE);

const viewableWorkflows = (site: Site, personId: string) =>
  site.tables.workflows
    .where({ deletedAt: null })
    .filter(({ id }) => workflowRights.may(site, personId, id, 'view'));

/**
 * Returns the workflows that the save adds. Only these are checked, so one that another admin has added may stay, even
 * if this person cannot see it.
 */
function workflowsToAdd(site: Site, personId: string, conversationId: string, workflowIds: string[]) {
  // The set drops repeated ids, which the count below relies on. For the ids a, a and b with b
  // already a member, only a is left; if the person may not view a, 0 is less than 1 and the save
  // is refused.
  const newIds = new Set(workflowIds);
  for (const member of workflowMembers(site.tables, conversationId))
    newIds.delete(member.participant_id ?? '');
  const workflows = viewableWorkflows(site, personId).filter(({ id }) => newIds.has(id));
  if (workflows.length < newIds.size) throw invalid({ workflow_ids: ['找不到要加入的工作流。'] });
  return workflows;
}
