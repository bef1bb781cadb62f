/*
 * Serves what staff do with a customer chat besides writing in it: choosing its managers and
 * refreshing the customer's name and picture. Both changes pass customerChat first and store their
 * result in the chat's metadata, from which the returned record is then built afresh.
 */
import { conversationManagerIds } from '@velmora/core/conversation/list/customer-managers';
import { customerEndpoints as endpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import type { SiteTables } from '../../kit/feature';
import { invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { isProjectMember, projectIdsOf } from '../../shared/projects';
import { employeeRecord, isEmployee, peopleNamed } from './employees';
import { addPerson, joinedConversation } from './participants';
import { conversationRecord } from './records';
import { metadataOf, metadataWith } from './rows';

export const customerRoutes = [
  serve(endpoints.managerUsers, ({ person }, { tables }) => ({
    data: colleaguesOf(tables, person.id).map(employeeRecord),
  })),

  serve(endpoints.updateManagers, ({ person, params, body }, site) => {
    const { tables } = site;
    const chat = customerChat(tables, person.id, params.conversationId);
    if (!chat.project_id) return refusal(422, '私人頻道的對話不能指派負責人。');

    // Only managers who are new to the chat are checked, so a former one may stay even if they no
    // longer share a project with the person who saves.
    const formerIds = conversationManagerIds({ metadata: metadataOf(chat) });
    const added = peopleNamed(
      tables,
      body.user_ids.filter((id) => !formerIds.includes(id)),
      'user_ids',
    );
    const assignable = colleaguesOf(tables, person.id);
    // This compares row objects, not ids, so it relies on the table giving the same object for a
    // person through get and through all.
    if (!added.every((manager) => assignable.includes(manager))) {
      return invalid({ user_ids: ['這位使用者不能指派為負責人。'] });
    }
    // A new manager also becomes a participant, because the chat can be opened only by those who
    // are in it.
    for (const manager of added) addPerson(site, chat.id, manager);
    tables.chat_conversations.patch(chat.id, {
      metadata: metadataWith(chat, { external_managers: body.user_ids }),
      updated_at: site.time(),
    });
    return { data: conversationRecord(tables, chat.id, person.id) };
  }),

  serve(endpoints.refreshProfile, ({ person, params }, site) => {
    const { tables } = site;
    const chat = customerChat(tables, person.id, params.conversationId);
    const profile = tables.platformProfiles.get(chat.id);
    const avatarUrl = profile?.pictureFileId ? site.files.urlOf(profile.pictureFileId) : null;
    // A known name clears an earlier error. Without one, only the error is written, so the name
    // and picture learned before stay, as does the title.
    const learned = profile?.name
      ? { external_user: { name: profile.name, avatar_url: avatarUrl }, external_profile_error: undefined }
      : { external_profile_error: profile?.error ?? { reason: 'not_found' } };
    tables.chat_conversations.patch(chat.id, {
      title: profile?.name ?? chat.title,
      metadata: metadataWith(chat, learned),
      updated_at: site.time(),
    });
    return { data: conversationRecord(tables, chat.id, person.id) };
  }),
];

/**
 * Refuses a person who is not in the chat before it looks at the type, so an outsider does not
 * learn what kind of chat it is.
 */
function customerChat(tables: SiteTables, personId: string, conversationId: string) {
  const chat = joinedConversation(tables, personId, conversationId);
  if (chat.type !== 'external') throw refusal(422, '這不是客戶對話。');
  return chat;
}

/** Everyone who has finished signing up and shares a project with the person, the person included. */
function colleaguesOf(tables: SiteTables, personId: string) {
  const projectIds = [...projectIdsOf(tables, personId)];
  return tables.people
    .all()
    .filter((other) => isEmployee(other) && projectIds.some((id) => isProjectMember(tables, other.id, id)));
}
