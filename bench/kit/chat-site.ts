/*
 * Builds the data of a practice site with group chats of given lengths, and starts it. The ids and
 * titles follow from the positions of a chat and a message, so a benchmark can find either one
 * without asking the site. Conversations, participants and messages are tied together by these
 * same functions.
 */
import { USER_PARTICIPANT_TYPE as PERSON } from '@velmora/core/conversation/sender-types';
import { startPracticeSite, type PracticeSite } from '../../practice-site/src/practice-site';

const LINES = [
  '好，沒問題。',
  '木作的報價單已經放進專案文件，請看一下第三頁。',
  '**本週進度**\n\n- 舊地磚拆除：完成\n- 木平台骨架：進行中',
  '南側有排水溝，平台要留檢修口，兩個各 45 × 45，位置我再和師傅確認，確認完會把圖更新到同一份文件裡。',
];

/**
 * The number is padded to the last twelve digits, so chat 3 ends in 000000000003 and the id keeps
 * the form of a UUID.
 */
export const chatIdOf = (index: number) => `c0000000-0000-4000-8000-${String(index).padStart(12, '0')}`;
export const chatTitleOf = (index: number) => `頻道 ${index} 號`;
export const messageIdOf = (chat: number, index: number) => `m${chat}-${index}`;

/** A site on which `lin` has one group for each entry of `lengths`, with that many messages, all of them read. */
export function startChatSite(lengths: number[]): Promise<PracticeSite> {
  // One moment serves for all the times below, so their order can't shift while the data is made.
  const now = Date.now();
  const minutesAgo = (minutes: number) => new Date(now - minutes * 60_000).toISOString();

  // Messages are a minute apart, the newest last. In chat 2 with 50 messages, message 49 was sent
  // 2 + 50 - 49 = 3 minutes ago, which is also the chat's `last_message_at`. Lower chats are
  // therefore the more recent ones, and `last_read_at` is later than any message.
  return startPracticeSite({
    data: {
      chat_conversations: lengths.map((_, chat) => ({
        id: chatIdOf(chat),
        type: 'internal',
        is_group: 1,
        title: chatTitleOf(chat),
        created_at: minutesAgo(100_000),
        last_message_at: minutesAgo(chat + 1),
      })),
      chat_conversation_participants: lengths.flatMap((_, chat) =>
        ['lin', 'chen', 'wu'].map((person) => ({
          id: `p${chat}-${person}`,
          conversation_id: chatIdOf(chat),
          participant_type: PERSON,
          participant_id: person,
          participant_name: person,
          last_read_at: minutesAgo(0),
        })),
      ),
      chat_messages: lengths.flatMap((length, chat) =>
        Array.from({ length }, (_, index) => ({
          id: messageIdOf(chat, index),
          conversation_id: chatIdOf(chat),
          sender_type: PERSON,
          sender_id: index % 3 === 0 ? 'lin' : 'chen',
          type: 'text',
          content: LINES[index % LINES.length],
          created_at: minutesAgo(chat + length - index),
          updated_at: minutesAgo(chat + length - index),
        })),
      ),
    },
  });
}
