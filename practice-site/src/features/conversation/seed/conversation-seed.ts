/*
 * Plants the colleagues, the workflows, the conversations and one message that is still to be
 * sent. People and workflows come first, because `plantChat` looks them up by id. The other people
 * named in the scripts, such as `lin`, are not added here and must exist before this runs.
 */
import type { Seed } from '../../../kit/feature';
import { personRow } from '../../../shared/people';
import { scheduledColumnsOf } from '../scheduled-sending';
import { node } from '../../workflow/seed/graph-parts';
import { putWorkflow } from '../../workflow/seed/workflow-seed';
import { plantChat, timeOf } from './chat-script';
import { customerChats } from './customer-chats';
import { groupChats, ONE_ON_ONE_CHATS } from './internal-chats';
import { SEEDED_CHATS } from './seeded-chats';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

const COLLEAGUES = [
  personRow('huang', '黃雅婷', { currentProjectId: SEEDED_PROJECTS.atrium }),
  personRow('chang', '張家豪', { currentProjectId: SEEDED_PROJECTS.atrium }),
];

const WORKFLOWS = [
  { id: 'weekly-report', name: '週報', projectId: SEEDED_PROJECTS.atrium },
  { id: 'stock-alert', name: '庫存提醒', projectId: SEEDED_PROJECTS.harbour, ownerId: 'wu' },
];

/** A small workplace over its last few days. `seeded-chats.ts` tells what is in it. */
export const conversationSeed: Seed = {
  plant(site) {
    const { tables } = site;
    for (const person of COLLEAGUES) {
      tables.people.put(person);
      tables.projectMembers.add({ projectId: SEEDED_PROJECTS.atrium, personId: person.id });
    }
    for (const workflow of WORKFLOWS)
      putWorkflow(site, {
        ...workflow,
        graph: { nodes: [node('開始', 'manualTrigger', [0, 0])], connections: {} },
      });
    // Two of these are functions because they store files in the site while they build their
    // scripts.
    for (const script of [...ONE_ON_ONE_CHATS, ...groupChats(site), ...customerChats(site)])
      plantChat(site, script);

    const content = '提醒：讀書會的報名今天中午截止。';
    // A negative day count makes this due two days ahead at 09:00. With the status `waiting`,
    // `runScheduledMessages` sets a timer for it.
    tables.chat_scheduled_messages.add({
      writer_id: 'lin',
      conversation_id: SEEDED_CHATS.harbour,
      ...scheduledColumnsOf({ content, mentions: [], pics: [], files: [] }),
      send_at: timeOf(site, [-2, '09:00']),
      status: 'waiting',
      created_at: site.ago(30),
    });
  },
};
