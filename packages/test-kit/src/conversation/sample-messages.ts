/*
 * Makes chat records with names and longer texts on top of the plain builders of `chat-records`.
 * Senders and participants take their names from one table, so a message and the people of its
 * conversation agree. Where a builder takes `fields`, they are spread last and win.
 */
import type { Conversation, Participant } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { conversationWith, messageWith, participantWith } from '../chat-records';

/**
 * An id without an entry here is used as its own name.
 */
const NAMES: Record<string, string> = { lin: '林雨晴', chen: '陳柏宇' };

/** The fields that make a message one of that person's. */
export function sentBy(id: string): Pick<Message, 'sender_type' | 'sender_id' | 'sender'> {
  const type = USER_PARTICIPANT_TYPE;
  return { sender_type: type, sender_id: id, sender: { id, type, name: NAMES[id] ?? id } };
}

/**
 * The explicit undefined matters: spread over a sample message, it removes the `sender` that
 * `sentBy` has set.
 */
export const SENT_BY_AI = { sender_type: 'ai', sender_id: null, sender: undefined };

export function sampleMessage(id: string, fields: Partial<Message> = {}): Message {
  return messageWith({
    id,
    ...sentBy('chen'),
    content: `訊息 ${id}`,
    created_at: '2026-09-30 14:02:00',
    ...fields,
  });
}

/** A long chat between two people, a minute apart, with the ids m0, m1 and so on. */
export function sampleMessages(count: number): Message[] {
  // Senders and lengths vary with the index: m0 and m3 are from `lin`, m1 and m2 from `chen`, and
  // m5 has its sentence 1 + 5 % 4 = 2 times. Month 8 is September, since `Date.UTC` counts months
  // from 0.
  return Array.from({ length: count }, (_, index) =>
    sampleMessage(`m${index}`, {
      ...sentBy(index % 3 === 0 ? 'lin' : 'chen'),
      content: `第 ${index} 則：${'木作的**報價單**已經放進專案文件，請看一下第三頁。'.repeat(1 + (index % 4))}`,
      created_at: new Date(Date.UTC(2026, 8, 1) + index * 60_000).toISOString(),
    }),
  );
}

export function sampleConversation(fields: Partial<Conversation> = {}): Conversation {
  return conversationWith({ participants: [sampleParticipant('lin'), sampleParticipant('chen')], ...fields });
}

export function sampleParticipant(
  id: string,
  name = NAMES[id] ?? id,
  type = USER_PARTICIPANT_TYPE,
): Participant {
  return participantWith(id, name, { participant_type: type });
}
