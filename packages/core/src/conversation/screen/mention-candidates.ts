import { itemsMatching } from '../../value/items-matching';
import { mentionedNameAt } from '../../markdown/mention-rule';
import type { Conversation, Participant } from '../conversation';
import type { MentionTarget, MessageMention } from '../message';
import { isGroupChat, peopleOtherThan, workflowMembersOf } from '../participants';

/** The members that can be mentioned with `@` in a group: the other people, then the workflows. */
export function mentionCandidates(
  conversation: Conversation | null | undefined,
  selfId: string | null | undefined,
  query = '',
): MessageMention[] {
  if (!isGroupChat(conversation)) return [];
  const candidates = [
    ...peopleOtherThan(conversation, selfId).map((person) => candidateOf('member', person)),
    ...workflowMembersOf(conversation).map((workflow) => candidateOf('workflow', workflow)),
  ];
  return itemsMatching(
    candidates.filter(({ name }) => name !== ''),
    query,
    mentionLookupOf,
  );
}

export function mentionLookupOf(candidate: Pick<MessageMention, 'name'>): string {
  return candidate.name;
}

/** The candidates who are mentioned in the text. The @ of a mail address is no mention. */
export function mentionsToSend(content: string, candidates: readonly MessageMention[]): MessageMention[] {
  const names = candidates.map(({ name }) => name);
  const written = new Set(
    Array.from(content.matchAll(/(?<![a-z\d])@/gi), ({ index }) => mentionedNameAt(content, index, names)),
  );
  return candidates.filter(({ name }) => written.has(name));
}

function candidateOf(kind: MentionTarget['kind'], member: Participant): MessageMention {
  return { kind, id: member.participant_id, name: member.participant.name };
}
